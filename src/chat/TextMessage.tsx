import { StyleSheet, View } from 'react-native';
import { FONT } from '../ui/fonts';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { getChatTheme } from './chatTheme';
import type { DisplayMessage } from './chatTypes';
import { BUBBLE_WIDTH } from './imageFrame';
import { MessageReceipt } from './MessageReceipt';
import { getMessageTime } from './messageTime';
import { ReplyQuote } from './ReplyQuote';
import { resolveOutgoingReceiptState } from './socketMessage';

interface MessageContentProps {
  message: DisplayMessage;
  onRetry: () => void;
}

const GAP = '\u00A0';
const GAP_WIDTH = 4;
const DIGIT_WIDTH = 5.8;
const RECEIPT_WIDTH = 17;

/** Keeps the end of the last line free for the time and the receipt, which stand at the bubble's edge. */
const placeFor = (time: string, hasReceipt: boolean): string =>
  `  ${GAP.repeat(Math.ceil((time.length * DIGIT_WIDTH + (hasReceipt ? RECEIPT_WIDTH : 0)) / GAP_WIDTH))}`;

const RIGHT_TO_LEFT = /^[^\p{L}]*[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/u;

export function TextBubble({ message, onRetry }: MessageContentProps) {
  const theme = getChatTheme(useAppTheme());
  const isOwn = message.sender === 'me';
  const receipt = resolveOutgoingReceiptState(message);
  const time = getMessageTime(message);
  const text = message.body || 'This message can’t be shown.';
  /** Such a text may fill the right end of its last line. */
  const isTimeBelow = RIGHT_TO_LEFT.test(text);
  return (
    <View
      style={[
        styles.bubble,
        isOwn ? styles.own : styles.their,
        { backgroundColor: isOwn ? theme.bubbleOut : theme.bubbleIn },
      ]}
    >
      {message.reply_preview && <ReplyQuote message={message} preview={message.reply_preview} isOwn={isOwn} />}
      <Text textBreakStrategy="simple" style={[styles.text, { color: isOwn ? theme.textOut : theme.textIn }]}>
        {text}
        {!isTimeBelow && placeFor(time, receipt !== null)}
      </Text>
      <View style={isTimeBelow ? styles.endBelow : styles.end}>
        <Text style={[styles.time, { color: isOwn ? theme.metaOut : theme.metaIn }]}>{time}</Text>
        <MessageReceipt state={receipt} color={theme.metaOut} readColor={theme.readOut} onRetry={onRetry} />
      </View>
    </View>
  );
}

export function EmojiMessage({ message, onRetry }: MessageContentProps) {
  return (
    <View style={styles.emojiBox}>
      <Text style={styles.emoji}>{message.body.trim()}</Text>
      <BareTime message={message} onRetry={onRetry} />
    </View>
  );
}

/** Under what has no bubble. */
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
  bubble: { paddingVertical: space.sm, paddingHorizontal: 13, borderRadius: 18 },
  own: { maxWidth: BUBBLE_WIDTH, borderBottomRightRadius: 6 },
  their: { maxWidth: BUBBLE_WIDTH - 36, borderBottomLeftRadius: 6 },
  text: { fontFamily: FONT.medium, fontSize: 16, lineHeight: 22 },
  time: { ...type.caption, fontSize: 11, lineHeight: 16 },
  end: { position: 'absolute', right: 11, bottom: 7, flexDirection: 'row', alignItems: 'center', gap: space.xs },
  endBelow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: space.xs },
  emojiBox: { minWidth: 44, minHeight: 44, alignItems: 'center' },
  emoji: { fontSize: 42, lineHeight: 52 },
  bareTime: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
});
