import { registerRootComponent } from 'expo';
import type { ComponentType } from 'react';
import { nameDialogs } from './dialogNames';
import { loadBrowserFiles } from './files';
import { pauseTimersInBackground } from './pausedTimers';
import { loadBrowserDatabases } from './sqlite';

/** The phone reads files and databases synchronously; the browser can't, so both are read in before the app. */
export function startApp(load: () => ComponentType): void {
  pauseTimersInBackground();
  nameDialogs();
  void Promise.all([loadBrowserFiles(), loadBrowserDatabases()]).then(() => registerRootComponent(load()));
}
