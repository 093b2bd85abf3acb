import { Appearance } from 'react-native';

/** What the phone itself draws over the app (alerts, the keyboard's bar, a field's menu) looks like the app. */
export const setSystemLook = (mode: 'light' | 'dark' | 'system'): void =>
  Appearance.setColorScheme(mode === 'system' ? 'unspecified' : mode);
