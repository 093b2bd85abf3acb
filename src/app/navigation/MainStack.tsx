import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { FONT } from '../../ui/fonts';
import { useAppTheme } from '../../ui/ThemeProvider';
import { MAIN_SCREENS } from './mainScreens';
import type { MainRoutes } from './routes';

const Stack = createNativeStackNavigator<MainRoutes>();

const ROUTE_NAMES = Object.keys(MAIN_SCREENS) as (keyof MainRoutes)[];

/** One chat screen for each match, however often it is opened. */
const chatIdentity = ({ params }: { params?: unknown }): string | undefined => {
  const { matchId } = (params ?? {}) as { matchId?: unknown };
  const id = typeof matchId === 'string' && matchId.trim() === '' ? Number.NaN : Number(matchId);
  return Number.isFinite(id) ? `chat-${id}` : undefined;
};

export function MainStack() {
  const { colors } = useAppTheme();
  return (
    <Stack.Navigator
      initialRouteName="Home"
      screenOptions={{
        contentStyle: { backgroundColor: colors.background },
        headerStyle: { backgroundColor: colors.background },
        headerTintColor: colors.text,
        headerTitleStyle: { fontFamily: FONT.bold, fontSize: 18, color: colors.text },
        headerBackButtonDisplayMode: 'minimal',
        headerShadowVisible: false,
        gestureEnabled: true,
      }}
    >
      {ROUTE_NAMES.map((name) => (
        <Stack.Screen
          key={name}
          name={name}
          {...MAIN_SCREENS[name]}
          getId={name === 'Chat' ? chatIdentity : undefined}
        />
      ))}
    </Stack.Navigator>
  );
}
