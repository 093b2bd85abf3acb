import type { ReactNode } from 'react';
import { KeyboardProvider as Provider } from 'react-native-keyboard-controller';

/** Tells what is in it how the keyboard moves. */
export const KeyboardProvider = ({ children }: { children: ReactNode }) => (
  <Provider preload={false} statusBarTranslucent={false} navigationBarTranslucent={false}>
    {children}
  </Provider>
);
