import { StyleSheet, View } from 'react-native';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import type { DisplayMessage } from '../conversation/chatTypes';
import { resolveOutgoingReceiptState } from '../conversation/socketMessage';
import { ChatBubble } from './ChatBubble';
import { useChat } from './chatContext';
import { getChatTheme } from './chatTheme';
import { MessageReceipt } from './MessageReceipt';
import { getMessageTime } from './messageTime';
import { ReplyQuote } from './ReplyQuote';

interface MessageContentProps {
  message: DisplayMessage;
  onRetry: () => void;
}

function useSpeaker({ sender }: DisplayMessage): string {
  const { person } = useChat();
  return sender === 'me' ? 'You' : person.name;
}

export function TextBubble({ message, onRetry }: MessageContentProps) {
  const theme = getChatTheme(useAppTheme());
  const speaker = useSpeaker(message);
  const isOwn = message.sender === 'me';
  const state = resolveOutgoingReceiptState(message);
  return (
    <ChatBubble
      isOwn={isOwn}
      speaker={speaker}
      text={message.body || 'This message can’t be shown.'}
      note={getMessageTime(message)}
      receipt={
        state && <MessageReceipt state={state} color={theme.metaOut} readColor={theme.readOut} onRetry={onRetry} />
      }
    >
      {message.reply_preview && <ReplyQuote message={message} preview={message.reply_preview} isOwn={isOwn} />}
    </ChatBubble>
  );
}

export function EmojiMessage({ message, onRetry }: MessageContentProps) {
  const emoji = message.body.trim();
  const speaker = useSpeaker(message);
  return (
    <View style={styles.emojiBox}>
      <Text aria-label={`${speaker}: ${emoji}`} style={styles.emoji}>
        {emoji}
      </Text>
      <BareTime message={message} onRetry={onRetry} />
    </View>
  );
}

/** The time under a message that has no bubble. */
export function BareTime({ message, onRetry }: MessageContentProps) {
  const theme = getChatTheme(useAppTheme());
  return (
    <View style={styles.bareTime}>
      <Text style={[styles.time, { color: theme.meta }]}>{getMessageTime(message)}</Text>
      <MessageReceipt
        state={resolveOutgoingReceiptState(message)}
        color={theme.meta}
        readColor={theme.read}
        onRetry={onRetry}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  time: { ...type.caption, fontSize: 11, lineHeight: 16 },
  emojiBox: { minWidth: 44, minHeight: 44, alignItems: 'center' },
  emoji: { fontSize: 42, lineHeight: 52 },
  bareTime: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
});
