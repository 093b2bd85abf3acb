import { StyleSheet, View } from 'react-native';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { IconButton } from '../../ui/IconButton';
import { LoadFailed } from '../../ui/LoadFailed';
import { Skeleton } from '../../ui/Skeleton';
import { TabHeader } from '../../ui/TabHeader';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import type { MeetListName } from './meetLists';

interface RefreshProps {
  isRefreshing: boolean;
  onRefresh: () => void;
}

interface MeetsHeaderProps extends RefreshProps {
  /** Missing while members can't host. */
  onSuggest: (() => void) | undefined;
}

export const MeetsHeader = ({ isRefreshing, onRefresh, onSuggest }: MeetsHeaderProps) => (
  <TabHeader title="Livoza Meets">
    {onSuggest && (
      <Button
        compact
        variant="ghost"
        icon="add"
        label="Suggest"
        accessibilityLabel="Suggest a meetup"
        style={styles.suggest}
        onPress={onSuggest}
      />
    )}
    <IconButton
      name={isRefreshing ? 'hourglass-outline' : 'refresh'}
      accessibilityLabel="Refresh events"
      variant="plain"
      disabled={isRefreshing}
      style={styles.refresh}
      onPress={onRefresh}
    />
  </TabHeader>
);

const COMING: Readonly<Record<MeetListName, { title: string; text: string }>> = {
  upcoming: { title: 'Finding upcoming events', text: 'Official Livoza events will appear here.' },
  mine: { title: 'Opening your events', text: 'Your reservations and tickets will appear here.' },
};

/** Stands in for cards that are being loaded. The first one says what comes, where a card has its title. */
export function MeetsSkeleton({ tab }: { tab: MeetListName }) {
  const { colors } = useAppTheme();
  const { title, text } = COMING[tab];
  return (
    <View role="progressbar" aria-label={title} style={styles.skeleton}>
      <View>
        <Skeleton height={CARD_HEIGHT} radius={radius.card} />
        <View style={styles.coming}>
          <Text style={[styles.comingTitle, { color: colors.text }]}>{title}</Text>
          <Text style={[type.label, { color: colors.textMuted }]}>{text}</Text>
        </View>
      </View>
      <Skeleton height={CARD_HEIGHT} radius={radius.card} />
    </View>
  );
}

export const MeetsUnavailable = ({ problem, isRefreshing, onRefresh }: RefreshProps & { problem: string }) => (
  <LoadFailed title="Events are unavailable" text={problem} isRetrying={isRefreshing} isFollowed onRetry={onRefresh} />
);

interface NoMeetsProps {
  tab: MeetListName;
  city: string | null;
  onSeeUpcoming: () => void;
}

export const NoMeets = ({ tab, city, onSeeUpcoming }: NoMeetsProps) =>
  tab === 'upcoming' ? (
    <EmptyState
      icon="sparkles-outline"
      title={city ? `Nothing in ${city} yet` : 'New events are coming'}
      text="Livoza publishes every official event here. Check another city or pull to refresh."
    />
  ) : (
    <EmptyState
      icon="sparkles-outline"
      title={city ? `No saved events in ${city}` : 'No event history yet'}
      text="Events you reserve or pay for stay here, including at check-in time."
      action={city ? undefined : { label: 'See upcoming events', onPress: onSeeUpcoming }}
    />
  );

const CARD_HEIGHT = 250;

const styles = StyleSheet.create({
  suggest: { paddingHorizontal: space.sm },
  // The icon stands at the gutter, not the room around it.
  refresh: { marginLeft: -space.sm, marginRight: -space.md },
  skeleton: { gap: space.lg },
  coming: { position: 'absolute', left: space.lg, right: space.lg, bottom: space.lg },
  comingTitle: { ...type.name, fontSize: 26, lineHeight: 31 },
});
