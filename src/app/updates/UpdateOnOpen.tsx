import { useEffect } from 'react';
import { keepAppUpdated, type Screens } from './appUpdater';

/** Shows nothing; keeps the app's own code current while it is mounted. */
export function UpdateOnOpen({ getRouteNames, subscribeToRouteChanges }: Screens) {
  useEffect(() => keepAppUpdated({ getRouteNames, subscribeToRouteChanges }), [getRouteNames, subscribeToRouteChanges]);
  return null;
}
