import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { messageKeys } from '../../device/messageKeys';
import { Avatar } from '../../ui/Avatar';
import { Pressable } from '../../ui/Pressable';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space } from '../../ui/tokens';
import { isStickerMessage } from '../conversation/chatPreview';
import type { DisplayMessage } from '../conversation/chatTypes';
import { retryOwnMessage } from '../conversation/openChat';
import { StickerMessage } from '../stickers/StickerMessage';
import { useChat } from './chatContext';
import { PhotoMessage } from './PhotoMessage';
import { ReactionPills } from './ReactionPills';
import { isSingleEmoji } from './singleEmoji';
import { EmojiMessage, TextBubble } from './TextMessage';

interface MessageRowProps {
  message: DisplayMessage;
  /** The reader has just jumped to it. */
  isFound: boolean;
}

const glow = {
  animationName: { from: { opacity: 1 }, to: { opacity: 0 } },
  animationDuration: 1600,
  animationTimingFunction: 'ease-in',
  animationFillMode: 'forwards',
} as const;

function contentOf(message: DisplayMessage) {
  if (isStickerMessage(message)) return StickerMessage;
  if (message.message_type === 'image') return PhotoMessage;
  return !message.reply_preview && isSingleEmoji(message.body) ? EmojiMessage : TextBubble;
}

/** Drawn again only for its own message: a long conversation must not notice a new one. */
export const MessageRow = memo(function MessageRow({ message, isFound }: MessageRowProps) {
  const { colors } = useAppTheme();
  const { matchId, person, openOptions } = useChat();
  const isOwn = message.sender === 'me';
  const Content = contentOf(message);
  const retry = () => {
    if (message.client_id) void retryOwnMessage(matchId, message.client_id);
  };
  return (
    <View style={[styles.row, isOwn && styles.own]}>
      {isFound && <Animated.View style={[styles.glow, { backgroundColor: colors.accentSoft }, glow]} />}
      {!isOwn && <Avatar uri={person.photoUrl} size={28} />}
      <Pressable
        testID="message"
        delayLongPress={400}
        onLongPress={() => openOptions(message)}
        {...messageKeys(() => openOptions(message))}
        accessibilityActions={[{ name: 'longpress', label: 'Message options' }]}
        onAccessibilityAction={() => openOptions(message)}
        style={[styles.content, isOwn ? styles.ownContent : styles.theirContent]}
      >
        <Content message={message} onRetry={retry} />
        {message.reactions?.length ? <ReactionPills message={message} reactions={message.reactions} /> : null}
      </Pressable>
    </View>
  );
});

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: space.sm,
    paddingBottom: 6,
    paddingHorizontal: space.md,
  },
  own: { justifyContent: 'flex-end' },
  glow: { ...StyleSheet.absoluteFill, bottom: 3, top: -3 },
  content: { flexShrink: 1 },
  ownContent: { alignItems: 'flex-end' },
  theirContent: { alignItems: 'flex-start' },
});
