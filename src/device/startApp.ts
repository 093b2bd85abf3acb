import { registerRootComponent } from 'expo';
import type { ComponentType } from 'react';

/** Runs the app. `load` gives the root component; no module of the app is evaluated before it is called. */
export function startApp(load: () => ComponentType): void {
  registerRootComponent(load());
}
