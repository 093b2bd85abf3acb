import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { buildMissingProfileBody } from '../onboarding/missingProfileText';
import { EmptyState } from '../ui/EmptyState';
import { Icon } from '../ui/Icon';
import { LoadFailed } from '../ui/LoadFailed';
import { PROFILE_SIDE_GUTTER, profilePhotoFrameHeight } from '../ui/profilePhotoFrame';
import { Skeleton } from '../ui/Skeleton';
import { TabHeader } from '../ui/TabHeader';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';

const MOST_REQUIRED = 5;

export function DailyHeader({ streak, countdown }: { streak: number; countdown: string | null }) {
  const { colors } = useAppTheme();
  return (
    <TabHeader title="Daily Matches" note={countdown}>
      {streak >= 2 && (
        <View style={[styles.streak, { backgroundColor: colors.surfaceAccent }]}>
          <Icon name="flame" size={15} color={colors.gold} />
          <Text style={[type.labelStrong, { color: colors.text }]}>{`${streak} day streak`}</Text>
        </View>
      )}
    </TabHeader>
  );
}

/** In the shape of the first introduction. */
export function DailySkeleton() {
  const { width } = useWindowDimensions();
  return (
    <View role="progressbar" aria-label="Loading Daily" style={styles.skeleton}>
      <Skeleton height={profilePhotoFrameHeight(width)} radius={radius.hero} />
      <Skeleton height={112} radius={radius.card} />
    </View>
  );
}

interface RefreshProps {
  isRefreshing: boolean;
  onRefresh: () => void;
}

export const DailyUnavailable = ({ text, isRefreshing, onRefresh }: RefreshProps & { text: string }) => (
  <LoadFailed title="Daily unavailable" text={text} isRetrying={isRefreshing} onRetry={onRefresh} />
);

export const DailyOff = ({ isBusy, onTurnOn }: { isBusy: boolean; onTurnOn: () => void }) => (
  <EmptyState
    icon="pause"
    title="Daily is off"
    text="Turn availability back on when you are ready for new introductions."
    action={{ label: 'Turn on Daily', loading: isBusy, onPress: onTurnOn }}
  />
);

export const NobodyWaiting = ({ isAllDone, isRefreshing, onRefresh }: RefreshProps & { isAllDone: boolean }) => (
  <EmptyState
    icon="calendar-outline"
    title={isAllDone ? 'All set for today' : 'No introductions yet'}
    text={
      isAllDone
        ? 'Your next batch refreshes tomorrow.'
        : 'Daily will fill this space when compatible people are available.'
    }
    action={{ label: 'Refresh', loading: isRefreshing, onPress: onRefresh }}
  />
);

interface NotReadyProps extends RefreshProps {
  missing: readonly string[];
  onOpenProfile: () => void;
}

export function ProfileNotReady({ missing, isRefreshing, onRefresh, onOpenProfile }: NotReadyProps): ReactNode {
  const { colors } = useAppTheme();
  if (missing.length === 0) {
    return (
      <EmptyState
        icon="sync-outline"
        title="Getting your profile ready"
        text="Your profile is saved. Photo and profile sync will keep retrying in the background."
        action={{ label: 'Refresh', loading: isRefreshing, onPress: onRefresh }}
      />
    );
  }
  return (
    <EmptyState
      icon="person-outline"
      title="Profile info not complete"
      text={buildMissingProfileBody(missing, 'Daily can show matches')}
      action={{ label: 'Open profile', icon: 'person-outline', onPress: onOpenProfile }}
    >
      {missing.slice(0, MOST_REQUIRED).map((item) => (
        <Text key={item} style={[type.labelStrong, { color: colors.text }]}>{`Required: ${item}`}</Text>
      ))}
    </EmptyState>
  );
}

const styles = StyleSheet.create({
  streak: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.md,
    paddingVertical: 6,
    borderRadius: radius.pill,
  },
  skeleton: { gap: space.md, paddingHorizontal: PROFILE_SIDE_GUTTER },
});
