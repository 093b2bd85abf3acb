import { requireOptionalNativeModule } from 'expo';
import { StatusBar as ExpoStatusBar } from 'expo-status-bar';
import { useEffect, useState } from 'react';

type Style = 'light' | 'dark';

/** Our own module, see modules/navigation-buttons. Installs from before it lack it. */
const navigationButtons = requireOptionalNativeModule<{ setDark(isDark: boolean): Promise<void> }>(
  'LivozaNavigationButtons',
);

/** All bars in the order in which they were mounted. The last one counts, as for the signs of the status bar. */
const mounted = new Map<symbol, Style>();

function styleNavigationButtons(): void {
  const style = [...mounted.values()].at(-1);
  if (style) navigationButtons?.setDark(style === 'dark').catch(() => {});
}

/** The signs at the top of the screen, and the navigation buttons at its bottom, which lie over the same picture. */
export function StatusBar({ style }: { style: Style }) {
  // React's own ids begin anew with each window.
  const [id] = useState(() => Symbol());
  useEffect(() => {
    mounted.set(id, style);
    styleNavigationButtons();
  }, [id, style]);
  useEffect(
    () => () => {
      mounted.delete(id);
      styleNavigationButtons();
    },
    [id],
  );
  return <ExpoStatusBar style={style} />;
}
