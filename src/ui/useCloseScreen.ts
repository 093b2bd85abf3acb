import { StackActions, useNavigation, useRoute } from '@react-navigation/native';

/** Takes this screen away, and no other, also when it lies under one or has gone. With nothing below, a tab opens. */
export function useCloseScreen(tab: 'Explore' | 'Meets' | 'Likes' | 'Matches'): () => void {
  const navigation = useNavigation();
  const { key } = useRoute();
  return () => {
    const stack = navigation.getState();
    if (!stack?.routes.some((route) => route.key === key)) return;
    if (navigation.canGoBack()) navigation.dispatch({ ...StackActions.pop(), source: key, target: stack.key });
    else navigation.navigate('Home', { screen: tab });
  };
}
