import { type NavigationState, StackActions, useNavigation, useRoute } from '@react-navigation/native';

type Routes = ReactNavigation.RootParamList;

/** The stack, as long as this screen is in it: an action may end after the member has left. */
function useOwnStack(): () => NavigationState | undefined {
  const navigation = useNavigation();
  const { key } = useRoute();
  return () => {
    const stack = navigation.getState();
    return stack?.routes.some((route) => route.key === key) ? stack : undefined;
  };
}

/** Takes this screen away, and no other, also when it lies under one or has gone. With nothing below, a tab opens. */
export function useCloseScreen(tab: 'Explore' | 'Meets' | 'Likes' | 'Matches'): () => void {
  const navigation = useNavigation();
  const { key } = useRoute();
  const ownStack = useOwnStack();
  return () => {
    const stack = ownStack();
    if (!stack) return;
    if (navigation.canGoBack()) navigation.dispatch({ ...StackActions.pop(), source: key, target: stack.key });
    else navigation.navigate('Home', { screen: tab });
  };
}

/** Puts another screen in the place of this one, and of no other. */
export function useReplaceScreen(): <Name extends keyof Routes>(name: Name, params: Routes[Name]) => void {
  const navigation = useNavigation();
  const { key } = useRoute();
  const ownStack = useOwnStack();
  return (name, params) => {
    const stack = ownStack();
    if (stack) navigation.dispatch({ ...StackActions.replace(name, params), source: key, target: stack.key });
  };
}
