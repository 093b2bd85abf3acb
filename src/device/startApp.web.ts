import { registerRootComponent } from 'expo';
import type { ComponentType } from 'react';
import { enableScreens } from 'react-native-screens';
import { nameDialogs } from './dialogNames';
import { loadBrowserFiles } from './files';
import { pauseTimersInBackground } from './pausedTimers';
import { loadBrowserDatabases } from './sqlite';

/** The phone reads files and databases synchronously; the browser can't, so both are read in before the app. */
export function startApp(load: () => ComponentType): void {
  pauseTimersInBackground();
  nameDialogs();
  // As on the phone, a tab that isn't open is taken out of sight, and out of the keyboard's reach.
  enableScreens();
  void Promise.all([loadBrowserFiles(), loadBrowserDatabases()]).then(() => registerRootComponent(load()));
}
