import type { ReactNode } from 'react';
import { ActivityIndicator, RefreshControl, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { buildMissingProfileBody } from '../onboarding/missingProfileText';
import { EmptyState } from '../ui/EmptyState';
import { PROFILE_SIDE_GUTTER, profilePhotoFrameHeight } from '../ui/profilePhotoFrame';
import { Skeleton } from '../ui/Skeleton';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { TAB_BAR_HEIGHT } from '../ui/tabBarFrame';
import { formatCalendarDate } from '../ui/timeFormats';
import { radius, space, type } from '../ui/tokens';
import { NO_MORE_PROFILES, WIDENED_NO_PROFILES } from './deckLoading';

const MOST_REQUIRED = 5;

/** In the shape of the card that comes. */
export function DeckSkeleton({ label }: { label: string }) {
  const { width } = useWindowDimensions();
  return (
    <View role="progressbar" aria-label={label} style={styles.skeleton}>
      <Skeleton height={profilePhotoFrameHeight(width)} radius={radius.hero} />
      <Skeleton height={112} radius={radius.card} />
    </View>
  );
}

export function Searching() {
  const { colors } = useAppTheme();
  return (
    <View style={styles.searching}>
      <ActivityIndicator size="large" color={colors.accent} />
      <Text style={[type.body, { color: colors.textMuted }]}>Finding people near you…</Text>
    </View>
  );
}

interface PullableProps {
  isRefreshing: boolean;
  onRefresh: () => void;
  children: ReactNode;
}

const Pullable = ({ isRefreshing, onRefresh, children }: PullableProps) => (
  <ScrollView
    contentContainerStyle={styles.pullable}
    refreshControl={<RefreshControl refreshing={isRefreshing} onRefresh={onRefresh} />}
  >
    {children}
  </ScrollView>
);

export const Paused = ({ until, onPrivacy }: { until: string; onPrivacy: () => void }) => (
  <View style={styles.pullable}>
    <EmptyState
      icon="pause"
      title="Your account is paused"
      text={`You're hidden from new people until ${formatCalendarDate(until, { includeYear: true })}. Resume your account in Privacy & Security when you're ready. You can still chat with existing matches.`}
      action={{ label: 'Open Privacy & Security', icon: 'shield-outline', onPress: onPrivacy }}
    />
  </View>
);

interface IncompleteProps extends Omit<PullableProps, 'children'> {
  missing: readonly string[];
  onOpenProfile: () => void;
}

export function Incomplete({ missing, onOpenProfile, ...pull }: IncompleteProps) {
  const { colors } = useAppTheme();
  return (
    <Pullable {...pull}>
      <EmptyState
        icon="person-outline"
        title="Profile info not complete"
        text={buildMissingProfileBody(missing, 'For You can show you')}
        action={{ label: 'Open profile', icon: 'person-outline', onPress: onOpenProfile }}
      >
        {missing.slice(0, MOST_REQUIRED).map((item) => (
          <Text key={item} style={[type.labelStrong, { color: colors.text }]}>{`Required: ${item}`}</Text>
        ))}
      </EmptyState>
    </Pullable>
  );
}

interface NobodyProps extends Omit<PullableProps, 'children'> {
  message: string | null;
  onPreferences: () => void;
}

export function Nobody({ message, onPreferences, ...pull }: NobodyProps) {
  const isEnd = message === NO_MORE_PROFILES || message === WIDENED_NO_PROFILES;
  const reason = isEnd ? 'No one new right now' : 'Unable to load profiles';
  return (
    <Pullable {...pull}>
      <EmptyState
        icon={message ? 'cloud-offline-outline' : 'heart-outline'}
        title={message ? reason : 'Finding people for you'}
        text={message ?? "We're pulling in people nearby. Pull down to refresh if you want a fresh pass."}
        action={{ label: 'Adjust For You filters', icon: 'funnel-outline', onPress: onPreferences }}
      />
    </Pullable>
  );
}

const styles = StyleSheet.create({
  skeleton: { gap: space.md, paddingHorizontal: PROFILE_SIDE_GUTTER, paddingTop: 2 },
  searching: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.lg,
    paddingBottom: TAB_BAR_HEIGHT,
  },
  pullable: { flexGrow: 1, paddingBottom: TAB_BAR_HEIGHT },
});
