import type { NavigationContainerRefWithCurrent, NavigationState, PartialState } from '@react-navigation/native';
import { pressBack, subscribeToHardwareBack } from './hardwareBack';

type State = NavigationState | PartialState<NavigationState> | undefined;

/** How often the member can go back: the screens that cover others, and the tab that was left for another. */
function depthOf(state: State): number {
  if (!state) return 0;
  const { index = state.routes.length - 1, routes, history = [] } = state;
  if (state.type === 'tab') return Math.max(0, history.length - 1) + depthOf(routes[index]?.state);
  return routes.slice(0, index + 1).reduce((depth, route) => depth + depthOf(route.state), index);
}

/** The browser's back button is the phone's: its history has an entry for each step back that there is in the app. */
export function followInHistory(navigation: NavigationContainerRefWithCurrent<ReactNavigation.RootParamList>): void {
  // Before any screen is there, and so asked last.
  subscribeToHardwareBack(() => {
    if (!navigation.isReady() || !navigation.canGoBack()) return false;
    navigation.goBack();
    return true;
  });

  // One more than the app needs: a sheet, a question or a form on its first screen wants the press, too.
  const depth = () => 1 + (navigation.isReady() ? depthOf(navigation.getRootState()) : 0);
  // After a reload, the entries of the earlier run still lie behind this one.
  let position = Number(history.state?.position ?? 0);
  // The browser moves later than it is told to, and an entry that is made meanwhile would be lost.
  let isMoving = false;
  const moveTo = (target: number) => {
    if (target === position) return;
    isMoving = true;
    history.go(target - position);
  };
  const follow = () => {
    if (isMoving) return;
    const target = depth();
    if (target < position) moveTo(target);
    while (position < target) {
      position += 1;
      history.pushState({ position }, '');
    }
  };

  history.replaceState({ position }, '');
  follow();
  navigation.addListener('state', follow);
  window.addEventListener('popstate', ({ state }) => {
    const before = position;
    position = Number(state?.position ?? 0);
    if (!isMoving && position < before) {
      if (!pressBack()) return history.go(-1 - position);
      // Whatever took the press, such as a sheet or a question, may want the next one, too.
      moveTo(Math.min(before, depth()));
      return follow();
    }
    isMoving = false;
    follow();
  });
}
