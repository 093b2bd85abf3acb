import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { CachedImage } from '../../media/CachedImage';
import { stickerCache } from '../../services/api/stickers';
import { Pressable } from '../../ui/Pressable';
import { s } from '../../ui/scaling';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, type } from '../../ui/tokens';
import type { DisplayMessage } from '../conversation/chatTypes';
import { ReplyQuote } from '../messages/ReplyQuote';
import { BareTime } from '../messages/TextMessage';

interface StickerMessageProps {
  message: DisplayMessage;
  onRetry: () => void;
}

const SIZE = s(150);

export function StickerMessage({ message, onRetry }: StickerMessageProps) {
  const [hasFailed, setHasFailed] = useState(false);
  const isRemoved = useStore(stickerCache, ({ state }) => state?.removed_urls.includes(message.body) ?? false);
  return (
    <View style={message.sender === 'me' ? styles.own : styles.their}>
      {message.reply_preview && (
        <View style={styles.quote}>
          <ReplyQuote message={message} preview={message.reply_preview} isOwn={false} />
        </View>
      )}
      {isRemoved && <StickerBox text="Sticker removed" />}
      {!isRemoved && hasFailed && (
        <Pressable role="button" aria-label="Load the sticker again" onPress={() => setHasFailed(false)}>
          <StickerBox text="Tap to load sticker" />
        </Pressable>
      )}
      {!isRemoved && !hasFailed && (
        <CachedImage
          accessible
          alt={message.sender === 'me' ? 'Your sticker' : 'Sticker'}
          uri={message.body}
          contentFit="contain"
          // The image view has the own ones already, from the panel; a chat fetches the newest of the others ahead.
          backgroundCache={message.sender !== 'me'}
          cachePolicy="memory-disk"
          transition={150}
          style={[styles.sticker, (message.pending || message.failed) && styles.unsent]}
          onError={() => setHasFailed(true)}
        />
      )}
      <BareTime message={message} onRetry={onRetry} />
    </View>
  );
}

function StickerBox({ text }: { text: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.sticker, styles.box, { backgroundColor: colors.surfaceAccent }]}>
      <Text style={[type.label, { color: colors.textMuted }]}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  own: { maxWidth: 220, alignItems: 'flex-end' },
  their: { maxWidth: 220, alignItems: 'flex-start' },
  quote: { maxWidth: 220 },
  sticker: { width: SIZE, height: SIZE },
  unsent: { opacity: 0.55 },
  box: { alignItems: 'center', justifyContent: 'center', borderRadius: radius.card },
});
