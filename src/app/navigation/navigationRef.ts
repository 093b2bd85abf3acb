import { CommonActions, createNavigationContainerRef } from '@react-navigation/native';
import { followInHistory } from '../../device/browserHistory';

/** The one navigation container, for code outside the screens. */
export const navigationRef = createNavigationContainerRef();

const listeners = new Set<() => void>();

// Before any container is there: the handle gives each new one, after a crash too, only what it was given first.
navigationRef.addListener('state', () => {
  for (const listener of [...listeners]) listener();
});
followInHistory(navigationRef);

/** Calls the listener whenever a screen came or went, and when the first one is there. */
export function subscribeToRouteChanges(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** The innermost screen: inside the tabs, the tab. Null while there is none. */
export const currentRouteName = (): string | null =>
  navigationRef.isReady() ? (navigationRef.getCurrentRoute()?.name ?? null) : null;

/** All that lie upon each other, the innermost screen last; none while there is no screen. */
export function openRouteNames(): string[] {
  const current = currentRouteName();
  if (!current) return [];
  const below = navigationRef.getRootState()?.routes.slice(0, -1) ?? [];
  return [...below.map(({ name }) => name), current];
}

/** The screens of the signed-in app are mounted, so that one of them can be opened. */
export const isMainStackMounted = (): boolean =>
  navigationRef.isReady() && Boolean(navigationRef.getRootState()?.routeNames?.includes('Home'));

interface RouteToOpen {
  routeName: keyof ReactNavigation.RootParamList;
  params?: object;
}

/** Goes back to the screen if it is open already: without `pop`, a second "Home" would lie over the first. */
export const openRoute = ({ routeName, params }: RouteToOpen): void =>
  navigationRef.dispatch(CommonActions.navigate(routeName, params, { pop: true }));
