import type { ReactNode } from 'react';
import { ActivityIndicator, Dimensions, FlatList, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { useAppTheme } from '../../ui/ThemeProvider';
import { elevation, space } from '../../ui/tokens';
import { useListWindow } from '../../ui/useListWindow';
import { useMayHaveNotice } from '../ChatNotice';
import type { ChatPerson } from '../chatRouteParams';
import type { DisplayMessage } from '../conversation/chatTypes';
import type { OpenConversation } from '../conversation/conversation';
import { conversations } from '../conversation/conversations';
import { renderKeyForMessage } from '../conversation/messageRules';
import { TYPING_HEIGHT } from '../TypingLine';
import { type Chat, ChatContext } from './chatContext';
import { MessageRow } from './MessageRow';
import { useChatViewport } from './useChatViewport';

interface MessageListProps {
  matchId: number;
  person: ChatPerson;
  conversation: OpenConversation;
  openOptions: Chat['openOptions'];
  openPhoto: Chat['openPhoto'];
  /** Stands in place of the list while there are no messages. */
  empty: ReactNode;
}

const NO_MESSAGES: readonly DisplayMessage[] = [];
/** How many short messages a screen holds: a row more only delays the first sight of them. */
const FIRST_ROWS = Math.min(16, Math.ceil((Dimensions.get('window').height - 190) / 44));
const KEEP_PLACE = { minIndexForVisible: 0 };

/** The conversation, its newest message at the bottom. What the reader looks at stays where it is. */
export function MessageList({ matchId, person, conversation, openOptions, openPhoto, empty }: MessageListProps) {
  const messages = useStore(conversations, (all) => {
    const held = all.get(matchId);
    return held?.phase === 'held' ? held.messages : NO_MESSAGES;
  });
  // Otherwise the list has no footer: an empty one would be drawn with every chat that opens.
  const tellsOfOlder = useStore(conversation.state, ({ olderPages }) => ['loading', 'failed'].includes(olderPages));
  const { listRef, listKey, rows, foundKey, isAway, jumpTo, goToNewest, onScroll, ...scrolling } = useChatViewport(
    messages,
    (isWanted) => conversation.retryOlder({ isWanted }),
  );
  const { windowSize, noteScroll } = useListWindow(7);
  const jumpBack = (messageId: number) => {
    void conversation.loadBackTo(messageId).then((isHere) => isHere && jumpTo(messageId));
  };
  const chat: Chat = { matchId, person, openOptions, openPhoto, jumpTo: jumpBack };

  if (rows.length === 0) return empty;
  return (
    <ChatContext value={chat}>
      <FlatList
        key={listKey}
        ref={listRef}
        testID="messages"
        inverted
        data={rows}
        keyExtractor={renderKeyForMessage}
        renderItem={({ item }) => <MessageRow message={item} isFound={renderKeyForMessage(item) === foundKey} />}
        extraData={foundKey}
        initialNumToRender={FIRST_ROWS}
        maxToRenderPerBatch={10}
        updateCellsBatchingPeriod={50}
        windowSize={windowSize}
        maintainVisibleContentPosition={KEEP_PLACE}
        onEndReached={() => void conversation.loadOlder()}
        onEndReachedThreshold={1}
        ListFooterComponent={tellsOfOlder ? <OlderPages matchId={matchId} conversation={conversation} /> : null}
        scrollEventThrottle={100}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        contentContainerStyle={styles.content}
        {...scrolling}
        onScroll={(event) => {
          noteScroll();
          onScroll(event);
        }}
      />
      {isAway && (
        <View style={styles.down}>
          <IconButton
            name="chevron-down"
            accessibilityLabel="Go to the newest message"
            size={40}
            onPress={goToNewest}
          />
        </View>
      )}
    </ChatContext>
  );
}

/** What stands above the oldest message, which would otherwise look like the first. */
function OlderPages({ matchId, conversation }: Pick<MessageListProps, 'matchId' | 'conversation'>) {
  const { colors } = useAppTheme();
  const isLoading = useStore(conversation.state, ({ olderPages }) => olderPages === 'loading');
  const place = useMayHaveNotice({ matchId, conversation }) && styles.belowNotice;
  if (isLoading) return <ActivityIndicator color={colors.accent} style={[styles.older, place]} />;
  return (
    <Button
      compact
      variant="ghost"
      label="Older messages didn’t load. Try again"
      onPress={() => conversation.retryOlder({ isWanted: true })}
      style={place}
    />
  );
}

const styles = StyleSheet.create({
  // Upside down: the top is where the newest message stands.
  content: { paddingTop: TYPING_HEIGHT, paddingBottom: space.lg },
  older: { paddingVertical: space.lg },
  // The chat's notice lies over the top of the list, in two lines on a narrow phone.
  belowNotice: { marginTop: 60 },
  down: {
    ...elevation.float,
    position: 'absolute',
    right: space.lg,
    bottom: TYPING_HEIGHT + space.sm,
    borderRadius: 20,
  },
});
