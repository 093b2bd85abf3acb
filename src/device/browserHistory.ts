import type { NavigationContainerRefWithCurrent } from '@react-navigation/native';

/** Nothing to do: the navigation listens to the phone's back button itself. */
export function followInHistory(_navigation: NavigationContainerRefWithCurrent<ReactNavigation.RootParamList>): void {}
