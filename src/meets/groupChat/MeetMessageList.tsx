import { useEffect, useRef } from 'react';
import { FlatList, type NativeScrollEvent, type NativeSyntheticEvent, StyleSheet } from 'react-native';
import { useStore } from 'zustand';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import type { MeetChatMessage } from './groupChatApi';
import { MeetMessageRow, UnsentMeetMessageRow } from './MeetMessageRow';
import { chatProblem, loadOlderMeetMessages, type MeetChat } from './meetChat';
import type { UnsentMeetMessage } from './unsentMeetMessages';

type Row = { key: string } & ({ sent: MeetChatMessage; startsRun: boolean } | { unsent: UnsentMeetMessage });

const KEEP_PLACE = { minIndexForVisible: 0 };
/** How close to the newest message the reader follows the chat. */
const NEAR_END = 150;

/** Newest first; what is still on its way stands below everything else. An own message keeps its row when it arrives. */
function toRows(messages: readonly MeetChatMessage[], unsent: readonly UnsentMeetMessage[]): Row[] {
  const rows = messages.map((sent, index): Row => {
    const above = messages[index - 1];
    const startsRun = !sent.is_mine && (!above || above.is_mine || above.sender.user_id !== sent.sender.user_id);
    return { key: sent.is_mine && sent.client_id ? sent.client_id : String(sent.id), sent, startsRun };
  });
  const failedFirst = [...unsent].sort((one, other) => Number(one.isSending) - Number(other.isSending));
  return [...rows, ...failedFirst.map((one): Row => ({ key: one.clientId, unsent: one }))].reverse();
}

/** The group chat, its newest message at the bottom. What the reader looks at stays where it is. */
export function MeetMessageList({ view }: { view: MeetChat }) {
  const { colors } = useAppTheme();
  const { messages } = useStore(view.state, (state) => state.history);
  const unsent = useStore(view.state, (state) => state.unsent);
  const problem = useStore(view.state, chatProblem);
  const rows = toRows(messages, unsent);
  const [newest] = rows;
  const following = useFollowing(newest?.key, newest !== undefined && 'unsent' in newest);
  return (
    <FlatList
      {...following}
      testID="messages"
      inverted
      data={rows}
      keyExtractor={({ key }) => key}
      renderItem={({ item }) =>
        'sent' in item ? (
          <MeetMessageRow eventId={view.eventId} message={item.sent} startsRun={item.startsRun} />
        ) : (
          <UnsentMeetMessageRow view={view} message={item.unsent} />
        )
      }
      ListHeaderComponent={
        problem ? (
          <Text role="alert" style={[styles.problem, { color: colors.danger }]}>
            {problem}
          </Text>
        ) : null
      }
      maintainVisibleContentPosition={KEEP_PLACE}
      onEndReached={() => void loadOlderMeetMessages(view)}
      onEndReachedThreshold={0.3}
      windowSize={7}
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      contentContainerStyle={styles.content}
    />
  );
}

/** Goes along with new messages, unless the reader has gone back to older ones; an own one is always shown. */
function useFollowing(newestKey: string | undefined, isOwn: boolean) {
  const ref = useRef<FlatList<Row>>(null);
  const offset = useRef(0);
  const isDue = useRef(false);
  useEffect(() => {
    isDue.current = newestKey !== undefined && (isOwn || offset.current < NEAR_END);
  }, [newestKey, isOwn]);
  return {
    ref,
    scrollEventThrottle: 100,
    onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
      offset.current = nativeEvent.contentOffset.y;
    },
    // Not before the new rows have their place.
    onContentSizeChange: () => {
      if (isDue.current) requestAnimationFrame(() => ref.current?.scrollToOffset({ offset: 0 }));
      isDue.current = false;
    },
  };
}

const styles = StyleSheet.create({
  // Upside down: this is the end at the top of the screen.
  content: { paddingBottom: space.lg },
  problem: { ...type.label, paddingHorizontal: space.xl, paddingVertical: space.sm, textAlign: 'center' },
});
