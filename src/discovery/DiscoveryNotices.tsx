import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { Animated, ScrollView, StyleSheet, View } from 'react-native';
import { Icon } from '../ui/Icon';
import { NoticeCard } from '../ui/NoticeCard';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { fadeWithTabBar, onTabBarGone } from '../ui/tabBarFrame';
import { elevation, GUTTER, radius, space, type } from '../ui/tokens';
import { useIsShort } from '../ui/useRoom';
import type { FeedRelaxation } from './deckState';
import type { LocationBannerContent } from './useLocationBanner';

interface DiscoveryNoticesProps {
  location: LocationBannerContent | null;
  onExplained: (() => void) | null;
  relaxation: FeedRelaxation | null;
  /** Who is looked at below them. */
  cardId: number | undefined;
  /** Where nobody shows, they scroll with the words that say why. */
  scrollsAlong?: boolean;
}

const POINTS = [
  [
    'Daily Matches',
    ' are curated introductions based on relationship intent, values, profile signals, and safety status.',
  ],
  ['For You', ' gives you more profiles to browse while keeping the same verification, blocking, and matching rules.'],
] as const;

/** What stands between the screen's title and the people: one thing at a time, or it would hide them. */
export function DiscoveryNotices({ location, onExplained, relaxation, cardId, scrollsAlong }: DiscoveryNoticesProps) {
  const { colors } = useAppTheme();
  const isShort = useIsShort();
  const isDue = Boolean(location || onExplained || relaxation);
  const [room, setRoom] = useState({ cardId, isOpen: isDue });
  // What becomes due while somebody is looked at would push them down: it waits for the next one.
  if (room.cardId !== cardId || (room.isOpen && !isDue)) setRoom({ cardId, isOpen: isDue });
  // Nobody can dismiss a widened search's notice: above a low phone's photo, it would push the face under the name.
  const liesOnPhoto = isShort && !location && !onExplained;
  // Whoever has read on has seen it: when the bar comes back, it would lie on the face or on a text.
  const endWithBar = useCallback(
    () => (liesOnPhoto ? onTabBarGone(() => setRoom((now) => ({ ...now, isOpen: false }))) : undefined),
    [liesOnPhoto],
  );
  useFocusEffect(endWithBar);
  if (!isDue || !room.isOpen) return null;
  const notices = (
    <View style={[styles.notices, liesOnPhoto && styles.onPhoto]}>
      {location && !onExplained && (
        <NoticeCard
          title={location.title}
          text={location.text}
          action={{ label: location.button, disabled: location.busy, onPress: location.onPress }}
          dismiss={{ label: 'Not now', onPress: location.onDismiss }}
        />
      )}
      {onExplained && (
        <NoticeCard
          title="How For You works"
          text="For You is the broader browse feed beside Daily. Like people you are interested in; if the other person likes you back, it becomes a match and both of you can start chatting."
          action={{ label: 'Got it', accessibilityLabel: 'Dismiss how For You works', onPress: onExplained }}
        >
          <Text style={[styles.point, { color: colors.textSoft }]}>Simple way to think about it:</Text>
          {POINTS.map(([name, rest]) => (
            <View key={name} style={styles.bullet}>
              <View style={[styles.dot, { backgroundColor: colors.accent }]} />
              <Text style={[styles.point, { color: colors.textSoft }]}>
                <Text style={[styles.name, { color: colors.text }]}>{name}</Text>
                {rest}
              </Text>
            </View>
          ))}
        </NoticeCard>
      )}
      {relaxation && !location && !onExplained && (
        <View
          style={[
            styles.widened,
            liesOnPhoto
              ? [styles.floating, { backgroundColor: colors.surfaceElevated, borderColor: colors.border }]
              : { backgroundColor: colors.surfaceAccent },
          ]}
        >
          <Icon name="expand-outline" size={16} color={colors.accent} />
          <Text style={[styles.point, { color: colors.text }]}>
            {relaxation.reason === 'low_result_backfill'
              ? 'We found only a few exact matches. Broaden your filters to see more people.'
              : 'We widened your filters to show more people.'}
          </Text>
        </View>
      )}
    </View>
  );
  if (liesOnPhoto)
    return <Animated.View style={[styles.noRoom, { opacity: fadeWithTabBar() }]}>{notices}</Animated.View>;
  return scrollsAlong ? notices : <ScrollView style={styles.room}>{notices}</ScrollView>;
}

const styles = StyleSheet.create({
  // On a low phone they are scrolled, and leave the rest to the people.
  room: { flexGrow: 0, flexShrink: 1 },
  notices: { gap: space.sm, paddingHorizontal: GUTTER, paddingBottom: space.md },
  noRoom: { zIndex: 1, pointerEvents: 'none' },
  onPhoto: { position: 'absolute', top: space.lg, left: 0, right: 0 },
  floating: { ...elevation.float, borderWidth: 1 },
  bullet: { flexDirection: 'row', gap: space.sm },
  dot: { width: 5, height: 5, marginTop: 7, borderRadius: 3 },
  point: { ...type.label, flexShrink: 1, lineHeight: 19 },
  name: { ...type.labelStrong, lineHeight: 19 },
  widened: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    padding: space.md,
    borderRadius: radius.row,
  },
});
