import { type BottomTabBarButtonProps, createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { PlatformPressable } from '@react-navigation/elements';
import { BlurView } from 'expo-blur';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { FONT } from '../../ui/fonts';
import { Icon, type IconName } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { setTabBarHidden, useNewTabBar } from '../../ui/tabBarFrame';
import { whenMeant } from '../../ui/tapGuard';
import { useTabLabelsFit } from '../../ui/useTabLabelsFit';
import { shellState, type TabBadges } from '../shellState';
import type { TabName, TabRoutes } from './routes';
import { TAB_SCREENS } from './tabScreens';

interface Tab {
  label: string;
  icon: IconName;
  restingIcon: IconName;
  badge?: keyof TabBadges;
}

const TABS: Readonly<Record<TabName, Tab>> = {
  Daily: { label: 'Daily', icon: 'calendar', restingIcon: 'calendar-outline' },
  Explore: { label: 'For You', icon: 'sparkles', restingIcon: 'sparkles-outline' },
  Meets: { label: 'Meets', icon: 'ticket', restingIcon: 'ticket-outline' },
  Likes: { label: 'Likes', icon: 'heart', restingIcon: 'heart-outline', badge: 'likes' },
  Matches: { label: 'Matches', icon: 'chatbubbles', restingIcon: 'chatbubbles-outline', badge: 'unread' },
  Profile: { label: 'Profile', icon: 'person-circle', restingIcon: 'person-circle-outline', badge: 'communications' },
};

const TAB_NAMES = Object.keys(TABS) as TabName[];
const LABELS = Object.values(TABS).map(({ label }) => label);

const Navigator = createBottomTabNavigator<TabRoutes>();

const showTabBar = () => setTabBarHidden(false);

const badgeText = (count: number): string | undefined => {
  if (!(count > 0)) return undefined;
  return count > 99 ? '99+' : String(count);
};

/** The six tabs. They open at the landing tab of the moment; a later one doesn't move the member. */
export function MainTabs() {
  const { colors, isDark } = useAppTheme();
  const frame = useNewTabBar();
  const { fit, measurer } = useTabLabelsFit(LABELS, styles.label);
  return (
    <View style={styles.fill}>
      <Navigator.Navigator
        initialRouteName={shellState.getState().landingTab}
        screenOptions={{
          headerShown: false,
          // Otherwise the navigator builds its own, only to hide it.
          header: () => null,
          tabBarActiveTintColor: colors.accent,
          tabBarInactiveTintColor: colors.textMuted,
          tabBarAllowFontScaling: false,
          tabBarShowLabel: fit,
          tabBarLabelStyle: styles.label,
          tabBarLabelPosition: 'below-icon',
          tabBarItemStyle: { paddingTop: fit ? 8 : 11 },
          tabBarIconStyle: fit ? styles.icon : styles.loneIcon,
          tabBarStyle: [
            styles.bar,
            {
              height: frame.height,
              paddingBottom: frame.paddingBottom,
              borderTopColor: colors.border,
              transform: [{ translateY: frame.slide }],
            },
          ],
          tabBarBackground: () => (
            <BlurView tint={isDark ? 'dark' : 'light'} intensity={80} style={StyleSheet.absoluteFill}>
              <View style={[styles.fill, isDark ? styles.darkFill : styles.lightFill]} />
            </BlurView>
          ),
        }}
      >
        {TAB_NAMES.map((name) => {
          const { label, icon, restingIcon, badge } = TABS[name];
          return (
            <Navigator.Screen
              key={name}
              name={name}
              {...TAB_SCREENS[name]}
              options={({ route, navigation }) => {
                const { routes, index } = navigation.getState();
                const isOpen = routes[index]?.key === route.key;
                return {
                  tabBarLabel: label,
                  tabBarAccessibilityLabel: label,
                  tabBarButton: (props) => <TabButton {...props} badge={badge} />,
                  // Asked for an icon of each state, to lay one over the other; only one of them is ever seen.
                  tabBarIcon: ({ focused, color }) =>
                    focused === isOpen && (
                      <TabIcon name={isOpen ? icon : restingIcon} size={fit ? 24 : 28} color={color} badge={badge} />
                    ),
                };
              }}
            />
          );
        })}
      </Navigator.Navigator>
      {measurer}
    </View>
  );
}

/** What waits behind a tab. Its button and icon ask for themselves: a new message must not draw the whole bar again. */
const useBadge = (badge?: keyof TabBadges): string | undefined =>
  useStore(shellState, ({ tabBadges }) => badge && badgeText(tabBadges[badge]));

interface TabButtonProps extends BottomTabBarButtonProps {
  badge?: keyof TabBadges;
}

/** A tab's button. It takes only taps that were meant for it, and brings back the bar for whoever comes with a keyboard. */
function TabButton({ badge, onPress, 'aria-label': label, ...rest }: TabButtonProps) {
  const count = useBadge(badge);
  return (
    <PlatformPressable
      {...rest}
      aria-label={count ? `${label}, ${count}` : label}
      onPress={whenMeant(onPress)}
      onFocus={showTabBar}
    />
  );
}

interface TabIconProps {
  name: IconName;
  size: number;
  color: string;
  badge?: keyof TabBadges;
}

function TabIcon({ name, size, color, badge }: TabIconProps) {
  const count = useBadge(badge);
  const { colors } = useAppTheme();
  return (
    <View>
      <Icon name={name} size={size} color={color} />
      {count && (
        <View style={[styles.badge, { backgroundColor: colors.accent }]}>
          <Text allowFontScaling={false} style={[styles.badgeText, { color: colors.onAccent }]}>
            {count}
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  bar: {
    position: 'absolute',
    borderTopWidth: StyleSheet.hairlineWidth,
    backgroundColor: 'transparent',
    elevation: 0,
  },
  darkFill: { backgroundColor: 'rgba(5,5,5,0.94)' },
  lightFill: { backgroundColor: 'rgba(255,255,255,0.94)' },
  label: { fontFamily: FONT.medium, fontSize: 11, marginTop: -2 },
  icon: { height: 24 },
  loneIcon: { height: 32, width: 34 },
  badge: {
    position: 'absolute',
    top: -6,
    left: '60%',
    minWidth: 18,
    height: 18,
    paddingHorizontal: 4,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
  },
  badgeText: { fontFamily: FONT.bold, fontSize: 10, lineHeight: 14 },
});
