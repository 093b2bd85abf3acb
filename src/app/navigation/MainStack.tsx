/*
 * Builds the main navigation stack from the table of screens, one route for each of its keys,
 * starting at Home. Chats and communication threads also get an identity from their id, and the
 * stack's default header is the app's own bar.
 */
import { createNativeStackNavigator, type NativeStackHeaderProps } from '@react-navigation/native-stack';
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { toFiniteNumber } from '../../services/finiteNumber';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { useAppTheme } from '../../ui/ThemeProvider';
import { MAIN_SCREENS } from './mainScreens';
import type { MainRoutes } from './routes';

/**
 * Made once, outside the component: a new navigator at each render would remount the screens.
 */
const Stack = createNativeStackNavigator<MainRoutes>();

const ROUTE_NAMES = Object.keys(MAIN_SCREENS) as (keyof MainRoutes)[];

/**
 * For example, 'matchId' with an id of 42 gives 'matchId-42'.
 */
const identityBy =
  (param: string) =>
  ({ params }: { params?: unknown }): string | undefined => {
    // A route may come without params, and 42 and '42' must lead to the same screen.
    const id = toFiniteNumber(((params ?? {}) as Record<string, unknown>)[param]);
    // A missing, unusable or zero id gives no identity.
    return id ? `${param}-${id}` : undefined;
  };

/** One screen for each conversation, however often it is opened; none takes the place of another that is written in. */
const IDENTITIES: Partial<Record<keyof MainRoutes, ReturnType<typeof identityBy>>> = {
  Chat: identityBy('matchId'),
  CommunicationThread: identityBy('threadId'),
};

/** The same bar as on the screens that draw their own. */
function Header({ options, navigation }: NativeStackHeaderProps) {
  const { colors } = useAppTheme();
  // The bar itself has to stay clear of the status bar, while its background reaches the top edge.
  const { top } = useSafeAreaInsets();
  return (
    <View style={{ paddingTop: top, backgroundColor: colors.background }}>
      <ScreenHeader title={options.title ?? ''} onBack={navigation.goBack} />
    </View>
  );
}

export function MainStack() {
  const { colors } = useAppTheme();
  return (
    <Stack.Navigator
      initialRouteName="Home"
      screenOptions={{
        contentStyle: { backgroundColor: colors.background },
        // Rendered as a component, so that its hooks belong to it and not to the navigator.
        header: (props) => <Header {...props} />,
        gestureEnabled: true,
      }}
    >
      {ROUTE_NAMES.map((name) => (
        <Stack.Screen key={name} name={name} {...MAIN_SCREENS[name]} getId={IDENTITIES[name]} />
      ))}
    </Stack.Navigator>
  );
}
