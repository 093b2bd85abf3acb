import { StyleSheet, View } from 'react-native';
import { EmptyState } from '../ui/EmptyState';
import { LoadFailed } from '../ui/LoadFailed';
import { Skeleton } from '../ui/Skeleton';
import { TabHeader } from '../ui/TabHeader';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../ui/tokens';

export function MatchesHeader({ count }: { count: number }) {
  const { colors } = useAppTheme();
  const mark = count > 0 && (
    <View style={[styles.count, { backgroundColor: colors.accentSoft }]}>
      <Text style={[type.labelStrong, { color: colors.info }]}>{count}</Text>
    </View>
  );
  return <TabHeader title="Matches" mark={mark} />;
}

export const MatchesSkeleton = () => (
  <View role="progressbar" aria-label="Loading matches" style={styles.skeleton}>
    {[96, 132, 84, 116].map((width) => (
      <View key={width} style={styles.conversation}>
        <Skeleton width={56} height={56} radius={28} />
        <View style={styles.lines}>
          <Skeleton width={width} height={14} radius={7} />
          <Skeleton height={12} radius={6} />
        </View>
      </View>
    ))}
  </View>
);

interface RefreshProps {
  hasFailed: boolean;
  isRefreshing: boolean;
  onRefresh: () => void;
}

export function NoMatches({
  hasFailed,
  isRefreshing,
  onRefresh,
  onOpenLikes,
}: RefreshProps & { onOpenLikes: () => void }) {
  if (hasFailed) {
    return (
      <LoadFailed
        title="Matches didn’t load"
        text="Your account and matches have not been deleted. Check your connection and try again."
        isRetrying={isRefreshing}
        isFollowed
        onRetry={onRefresh}
      />
    );
  }
  return (
    <EmptyState
      icon="heart-half-outline"
      title="No matches yet"
      text={"When a like is mutual, you'll be able to chat here.\nWant help getting your first match?"}
      action={{ label: 'See who liked you', icon: 'heart', onPress: onOpenLikes }}
    />
  );
}

export const NoRequests = ({ hasFailed, isRefreshing, onRefresh }: RefreshProps) =>
  hasFailed ? (
    <LoadFailed
      title="Daily requests didn’t load"
      text="We kept your saved requests. Pull down to retry before assuming the list is empty."
      isRetrying={isRefreshing}
      onRetry={onRefresh}
    />
  ) : (
    <EmptyState
      icon="calendar-outline"
      title="No Daily requests"
      text="Daily reach-outs waiting for your reply will appear here."
    />
  );

const styles = StyleSheet.create({
  count: { paddingHorizontal: 10, paddingVertical: 3, borderRadius: radius.pill },
  skeleton: { gap: space.xxl, paddingHorizontal: GUTTER, paddingTop: space.md },
  conversation: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  lines: { flex: 1, gap: space.sm },
});
