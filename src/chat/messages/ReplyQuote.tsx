import { StyleSheet, View } from 'react-native';
import { isRemoteImageUri } from '../../media/missingUrls';
import type { ReplyPreview } from '../../services/api/messagesApi';
import { Pressable } from '../../ui/Pressable';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import { getReplyPreviewText, isStickerUrl } from '../conversation/chatPreview';
import type { DisplayMessage } from '../conversation/chatTypes';
import { getKnownOwnUserId } from '../conversation/ownUserId';
import { useChat } from './chatContext';
import { getChatTheme } from './chatTheme';

interface ReplyQuoteProps {
  message: DisplayMessage;
  preview: ReplyPreview;
  /** The quote lies on an own bubble. */
  isOwn: boolean;
}

/** Some phones quote a picture by its address. */
const quotedText = ({ body }: ReplyPreview): string =>
  isStickerUrl(body) || (isRemoteImageUri(body) && /\.(jpe?g|png|webp)(\?|$)/i.test(body))
    ? getReplyPreviewText(body, 'image')
    : body;

/** The message that this one answers; a press leads to it. */
export function ReplyQuote({ message, preview, isOwn }: ReplyQuoteProps) {
  const theme = useAppTheme();
  const chatTheme = getChatTheme(theme);
  const { person, jumpTo, openOptions } = useChat();
  const isFromMe = person.userId ? preview.sender_id !== person.userId : preview.sender_id === getKnownOwnUserId();
  const name = isFromMe ? 'You' : person.name;
  const nameColor = isOwn ? chatTheme.quoteNameOut : theme.colors.accent;
  const text = quotedText(preview);
  return (
    <Pressable
      role="button"
      aria-label={`Answer to ${name}: ${text}`}
      onPress={() => message.reply_to_id && jumpTo(message.reply_to_id)}
      onLongPress={() => openOptions(message)}
      style={[styles.quote, { backgroundColor: isOwn ? chatTheme.quoteOut : chatTheme.quoteIn }]}
    >
      <View style={[styles.bar, { backgroundColor: nameColor }]} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={[styles.name, { color: nameColor }]}>
          {name}
        </Text>
        <Text
          numberOfLines={2}
          style={[styles.text, { color: isOwn ? chatTheme.quoteTextOut : chatTheme.quoteTextIn }]}
        >
          {text}
        </Text>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  quote: { flexDirection: 'row', marginBottom: space.xs + 2, borderRadius: radius.chip, overflow: 'hidden' },
  bar: { width: 3 },
  words: { flexShrink: 1, paddingVertical: 6, paddingHorizontal: space.sm + 2 },
  name: { ...type.labelStrong, fontSize: 12, lineHeight: 16 },
  text: { ...type.label, lineHeight: 17 },
});
