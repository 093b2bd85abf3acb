/*
 * Puts the app's tab bar under six tabs that all hold the same long list, to watch it slide away
 * and return. The list's scroll props and the bar's `slide` aren't passed between the two
 * components: they meet only through the hooks of tabBarFrame. The floating button takes its own
 * movement from there too.
 */
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { NavigationContainer } from '@react-navigation/native';
import { Animated, FlatList, StyleSheet, View } from 'react-native';
import { FONT } from '../src/ui/fonts';
import { Icon } from '../src/ui/Icon';
import { IconButton } from '../src/ui/IconButton';
import { OfflineBanner } from '../src/ui/OfflineBanner';
import { Row } from '../src/ui/Row';
import { useAppTheme } from '../src/ui/ThemeProvider';
import { TAB_BAR_HEIGHT, useTabBarFollowSlide, useTabBarFrame, useTabBarHideOnScroll } from '../src/ui/tabBarFrame';
import { GUTTER, space } from '../src/ui/tokens';
import { useTabLabelsFit } from '../src/ui/useTabLabelsFit';

/**
 * A key is both the route and its label; a value is the icon of the chosen tab. The other tabs add
 * `-outline` to it, as in `calendar-outline`, so each value needs an icon of that name as well.
 */
const TABS = {
  Daily: 'calendar',
  'For You': 'sparkles',
  Meets: 'ticket',
  Likes: 'heart',
  Matches: 'chatbubbles',
  Profile: 'person-circle',
} as const;

type TabName = keyof typeof TABS;

const Tabs = createBottomTabNavigator<Record<TabName, undefined>>();

/** Scroll the list: the bar gives way and comes back. Without a connection, the banner shows after seven seconds. */
export function Bars() {
  const { colors } = useAppTheme();
  const { height, paddingBottom, slide } = useTabBarFrame();
  // Measures with the same style that the bar gives its labels; another font or size here would
  // make the answer wrong. The `measurer` has to be drawn further down, and `fit` shows or hides
  // the labels of all tabs at once.
  const { fit, measurer } = useTabLabelsFit(Object.keys(TABS), styles.label);
  return (
    <View style={styles.screen}>
      <NavigationContainer documentTitle={{ enabled: false }}>
        <Tabs.Navigator
          screenOptions={({ route }) => ({
            headerShown: false,
            tabBarShowLabel: fit,
            tabBarActiveTintColor: colors.accent,
            tabBarInactiveTintColor: colors.textMuted,
            tabBarLabelStyle: styles.label,
            tabBarItemStyle: { paddingTop: 8 },
            tabBarIcon: ({ color, focused }) => (
              <Icon name={focused ? TABS[route.name] : `${TABS[route.name]}-outline`} size={24} color={color} />
            ),
            tabBarStyle: [
              styles.bar,
              { height, paddingBottom, transform: [{ translateY: slide }] },
              { backgroundColor: colors.surface, borderTopColor: colors.border },
            ],
          })}
        >
          {(Object.keys(TABS) as TabName[]).map((name) => (
            <Tabs.Screen key={name} name={name} component={LongList} />
          ))}
        </Tabs.Navigator>
      </NavigationContainer>
      {measurer}
      <OfflineBanner />
    </View>
  );
}

/**
 * From "Member 1" to "Member 500", all different, because the list uses the text itself as its
 * key.
 */
const PEOPLE = Array.from({ length: 500 }, (_, index) => `Member ${index + 1}`);

function LongList() {
  const { colors } = useAppTheme();
  const { scrollProps } = useTabBarHideOnScroll();
  // Moves the button by a value of its own, apart from the `slide` that the bar uses.
  const followSlide = useTabBarFollowSlide();
  return (
    <View style={[styles.screen, { backgroundColor: colors.background }]}>
      <FlatList
        {...scrollProps}
        data={PEOPLE}
        keyExtractor={(name) => name}
        contentContainerStyle={styles.list}
        renderItem={({ item }) => <Row icon="person" title={item} onPress={() => {}} />}
      />
      <Animated.View style={[styles.floating, { transform: [{ translateY: followSlide }] }]}>
        <IconButton
          name="heart"
          accessibilityLabel="Like"
          variant="accent"
          size={60}
          iconSize={28}
          onPress={() => {}}
        />
      </Animated.View>
    </View>
  );
}

/**
 * The bar lies over the list, so no empty strip remains when it slides away. That is why the list
 * adds TAB_BAR_HEIGHT to its bottom padding: without it the last row would stay under the bar. The
 * screen cuts off what leaves it, so the bar disappears at the lower edge, at 844 pixels or less.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, height: '100%', maxHeight: 844, overflow: 'hidden' },
  label: { fontFamily: FONT.medium, fontSize: 11 },
  bar: { position: 'absolute', elevation: 0 },
  list: { gap: space.sm, padding: GUTTER, paddingBottom: TAB_BAR_HEIGHT + GUTTER },
  floating: { position: 'absolute', right: GUTTER, bottom: TAB_BAR_HEIGHT + space.lg },
});
