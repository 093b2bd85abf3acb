import { useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useState } from 'react';
import { ActivityIndicator, FlatList, RefreshControl, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { refreshLoad, startLoad } from '../services/sharedLoad';
import { EmptyState } from '../ui/EmptyState';
import { IconButton } from '../ui/IconButton';
import { LoadFailed } from '../ui/LoadFailed';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Skeleton } from '../ui/Skeleton';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, GUTTER, radius, space, type } from '../ui/tokens';
import { useFocusedForegroundRefresh } from '../ui/useFocusedForegroundRefresh';
import { followInboxList, openInboxList, visitInboxList } from './inboxList';
import { InboxRow, ThreadRow } from './ThreadRow';

const PLACES = ['first', 'second', 'third'];

/** What the team wrote to the member, and the way to ask them something. */
export function InboxScreen({ accountKey }: { accountKey: string }) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const [inbox] = useState(() => openInboxList(accountKey));
  const { threads, isRefreshing, problem } = useStore(inbox.state);
  useEffect(() => followInboxList(inbox), [inbox]);
  useFocusedForegroundRefresh(useCallback(() => visitInboxList(inbox), [inbox]));

  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <ScreenHeader
        title="Inbox"
        onBack={navigation.goBack}
        right={
          isRefreshing ? (
            <ActivityIndicator color={colors.accent} accessibilityLabel="Refreshing" style={styles.busy} />
          ) : (
            <IconButton
              name="refresh"
              accessibilityLabel="Refresh"
              variant="plain"
              onPress={() => void refreshLoad(inbox)}
            />
          )
        }
      />
      <FlatList
        data={threads}
        keyExtractor={({ id }) => String(id)}
        renderItem={({ item }) => (
          <ThreadRow thread={item} onPress={() => navigation.navigate('CommunicationThread', { threadId: item.id })} />
        )}
        ListHeaderComponent={
          <InboxRow
            icon="chatbubble-ellipses-outline"
            title="Contact Livoza"
            text="Ask us anything."
            isAccented
            onPress={() => navigation.navigate('CommunicationThread', { mode: 'new' })}
          />
        }
        ListEmptyComponent={
          threads ? (
            <EmptyState icon="mail-outline" title="No messages yet" text="Livoza updates will appear here." />
          ) : (
            <Unloaded problem={problem} onRetry={() => void startLoad(inbox)} />
          )
        }
        ListFooterComponent={
          threads && problem ? (
            <Text role="alert" style={[styles.problem, { color: colors.danger }]}>
              {problem}
            </Text>
          ) : null
        }
        refreshControl={<RefreshControl refreshing={isRefreshing} onRefresh={() => void refreshLoad(inbox)} />}
        contentContainerStyle={[styles.list, { paddingBottom: insets.bottom + space.xxl }]}
      />
    </View>
  );
}

function Unloaded({ problem, onRetry }: { problem: string | null; onRetry: () => void }) {
  if (problem) {
    return <LoadFailed title="Couldn't load your inbox" text={problem} isFollowed onRetry={onRetry} />;
  }
  return (
    <View role="progressbar" aria-label="Loading your inbox" style={styles.places}>
      {PLACES.map((place) => (
        <Skeleton key={place} height={96} radius={radius.card} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  busy: { width: control.icon, height: control.icon },
  list: { flexGrow: 1, gap: space.md, paddingTop: space.sm, paddingHorizontal: GUTTER },
  places: { gap: space.md },
  problem: { ...type.label, textAlign: 'center' },
});
