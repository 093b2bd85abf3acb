/*
 * Shows the signed-in member's bottom tabs. Each entry of TABS becomes one screen, and the bar
 * takes its colours from the current theme. The screens draw a centred heading with the tab's
 * label; Profile adds the username, or the email when there is none, and a log-out button that
 * hands the session prop to signOut.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AuthSession } from '../services/session';
import { FONT } from '../ui/fonts';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space, type } from '../ui/tokens';
import { signOut } from './memberSession';

/**
 * The name is the route and the label is the text, and they may differ: the route Explore reads
 * For You. With "as const" the names and icons stay literal types, so the compiler can check the
 * icon names, the outline ones included.
 */
const TABS = [
  { name: 'Daily', label: 'Daily', icon: 'calendar' },
  { name: 'Explore', label: 'For You', icon: 'sparkles' },
  { name: 'Meets', label: 'Meets', icon: 'ticket' },
  { name: 'Likes', label: 'Likes', icon: 'heart' },
  { name: 'Matches', label: 'Matches', icon: 'chatbubbles' },
  { name: 'Profile', label: 'Profile', icon: 'person-circle' },
] as const;

/**
 * Created once, outside the component: a navigator made during a draw would be a new component
 * type each time, and the tabs would lose their state.
 */
const Tabs = createBottomTabNavigator();

export function MainTabs({ session }: { session: AuthSession }) {
  const { colors } = useAppTheme();
  // The initial route has to be a name from TABS, not a label. It is the second entry, so the app
  // doesn't open on the first tab.
  return (
    <Tabs.Navigator
      initialRouteName="Explore"
      screenOptions={{
        headerShown: false,
        tabBarActiveTintColor: colors.accent,
        tabBarInactiveTintColor: colors.textMuted,
        tabBarLabelStyle: styles.label,
        tabBarStyle: { backgroundColor: colors.surface, borderTopColor: colors.border },
      }}
    >
      {TABS.map(({ name, label, icon }) => (
        <Tabs.Screen
          key={name}
          name={name}
          options={{
            tabBarLabel: label,
            tabBarIcon: ({ focused, color, size }) => (
              <Ionicons name={focused ? icon : `${icon}-outline`} color={color} size={size} />
            ),
          }}
        >
          {() => (
            <View style={[styles.screen, { backgroundColor: colors.background }]}>
              <Text accessibilityRole="header" style={[type.title, { color: colors.text }]}>
                {label}
              </Text>
              {name === 'Profile' && (
                <>
                  <Text style={[type.body, { color: colors.textMuted }]}>{session.username ?? session.email}</Text>
                  <Pressable accessibilityRole="button" onPress={() => void signOut(session)} style={styles.signOut}>
                    <Text style={[type.button, { color: colors.accent }]}>Log out</Text>
                  </Pressable>
                </>
              )}
            </View>
          )}
        </Tabs.Screen>
      ))}
    </Tabs.Navigator>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.sm },
  label: { fontFamily: FONT.medium, fontSize: 11, marginTop: -2 },
  signOut: { minHeight: control.heightCompact, justifyContent: 'center', paddingHorizontal: space.lg },
});
