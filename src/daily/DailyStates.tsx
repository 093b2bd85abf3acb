import { StyleSheet, View } from 'react-native';
import { MissingProfile } from '../answers/MissingProfile';
import { EmptyState } from '../ui/EmptyState';
import { Icon } from '../ui/Icon';
import { LoadFailed } from '../ui/LoadFailed';
import { TabHeader } from '../ui/TabHeader';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';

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

interface RefreshProps {
  isRefreshing: boolean;
  onRefresh: () => void;
}

export const DailyUnavailable = ({ text, isRefreshing, onRefresh }: RefreshProps & { text: string }) => (
  <LoadFailed title="Daily unavailable" text={text} isRetrying={isRefreshing} isFollowed onRetry={onRefresh} />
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

export const ProfileNotReady = ({ missing, isRefreshing, onRefresh, onOpenProfile }: NotReadyProps) =>
  missing.length === 0 ? (
    <EmptyState
      icon="sync-outline"
      title="Getting your profile ready"
      text="Your profile is saved. Photo and profile sync will keep retrying in the background."
      action={{ label: 'Refresh', loading: isRefreshing, onPress: onRefresh }}
    />
  ) : (
    <MissingProfile missing={missing} purpose="Daily can show matches" onOpenProfile={onOpenProfile} />
  );

const styles = StyleSheet.create({
  streak: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.md,
    paddingVertical: 6,
    borderRadius: radius.pill,
  },
});
