import { useEffect } from 'react';
import { keepAppUpdated, type Screens } from './appUpdater';

/** Shows nothing; keeps the app's own code current while it is mounted. */
export function UpdateOnOpen({ getRouteName, subscribeToRouteChanges }: Screens) {
  useEffect(() => keepAppUpdated({ getRouteName, subscribeToRouteChanges }), [getRouteName, subscribeToRouteChanges]);
  return null;
}
