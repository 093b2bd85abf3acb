import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { FONT } from '../../ui/fonts';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { getChatTheme } from './chatTheme';
import { BUBBLE_WIDTH } from './imageFrame';

interface ChatBubbleProps {
  isOwn: boolean;
  /** Among many, own messages stand out in the app's accent colour. */
  isInGroup?: boolean;
  /** Who wrote it: the eye sees it by the side that the bubble is on. */
  speaker: string;
  text: string;
  /** The small print at the end: when it was written, or how far it got. */
  note: string;
  /** Has a line of its own, because it is long. */
  isNoteBelow?: boolean;
  /** Right of the note. */
  receipt?: ReactNode;
  /** What stands above the text. */
  children?: ReactNode;
}

const GAP = '\u00A0';
const GAP_WIDTH = 4;
const DIGIT_WIDTH = 5.8;
const RECEIPT_WIDTH = 17;

/** Keeps the end of the last line free for the time and the receipt, which stand at the bubble's edge. */
const placeFor = (note: string, hasReceipt: boolean): string =>
  `  ${GAP.repeat(Math.ceil((note.length * DIGIT_WIDTH + (hasReceipt ? RECEIPT_WIDTH : 0)) / GAP_WIDTH))}`;

/** Such a text may fill the right end of its last line. */
const RIGHT_TO_LEFT = /^[^\p{L}]*[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/u;

export const CHAT_TEXT = { fontFamily: FONT.medium, fontSize: 16, lineHeight: 22 } as const;

/** What somebody wrote, in a conversation of two or of many. */
export function ChatBubble({
  isOwn,
  isInGroup = false,
  speaker,
  text,
  note,
  isNoteBelow = false,
  receipt,
  children,
}: ChatBubbleProps) {
  const app = useAppTheme();
  const { accent, onAccent } = app.colors;
  const theme = getChatTheme(app);
  const inGroup = { fill: accent, ink: onAccent, print: onAccent };
  const own = isInGroup ? inGroup : { fill: theme.bubbleOut, ink: theme.textOut, print: theme.metaOut };
  const { fill, ink, print } = isOwn ? own : { fill: theme.bubbleIn, ink: theme.textIn, print: theme.metaIn };
  const isBelow = isNoteBelow || RIGHT_TO_LEFT.test(text);
  return (
    <View style={[styles.bubble, isOwn ? styles.own : styles.their, { backgroundColor: fill }]}>
      {children}
      <Text
        selectable
        aria-label={`${speaker}: ${text}`}
        textBreakStrategy="simple"
        style={[styles.text, { color: ink }]}
      >
        {text}
        {!isBelow && placeFor(note, Boolean(receipt))}
      </Text>
      <View style={isBelow ? styles.endBelow : styles.end}>
        <Text style={[styles.note, { color: print }]}>{note}</Text>
        {receipt}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bubble: { paddingVertical: space.sm, paddingHorizontal: 13, borderRadius: 18 },
  own: { maxWidth: BUBBLE_WIDTH, borderBottomRightRadius: 6 },
  their: { maxWidth: BUBBLE_WIDTH - 36, borderBottomLeftRadius: 6 },
  text: CHAT_TEXT,
  note: { ...type.caption, fontSize: 11, lineHeight: 16 },
  end: { position: 'absolute', right: 11, bottom: 7, flexDirection: 'row', alignItems: 'center', gap: space.xs },
  endBelow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: space.xs },
});
