import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { CachedImage } from '../../media/CachedImage';
import { isRemoteImageUri } from '../../media/missingUrls';
import { Icon } from '../../ui/Icon';
import { Pressable } from '../../ui/Pressable';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import type { DisplayMessage } from '../conversation/chatTypes';
import { resolveOutgoingReceiptState } from '../conversation/socketMessage';
import { useChat } from './chatContext';
import { getChatTheme } from './chatTheme';
import { FRAME_LIMITS, imageFrame } from './imageFrame';
import { MessageReceipt } from './MessageReceipt';
import { getMessageTime } from './messageTime';
import { ReplyQuote } from './ReplyQuote';

interface PhotoMessageProps {
  message: DisplayMessage;
  onRetry: () => void;
}

const ON_PHOTO = 'rgba(255,255,255,0.82)';

export function PhotoMessage({ message, onRetry }: PhotoMessageProps) {
  const chatTheme = getChatTheme(useAppTheme());
  const { openPhoto, openOptions } = useChat();
  const isOwn = message.sender === 'me';
  const uri = useSteadyPhoto(message.body);
  const frame = imageFrame({ width: message.media_width, height: message.media_height }, FRAME_LIMITS);
  return (
    <View style={[styles.bubble, { backgroundColor: isOwn ? chatTheme.bubbleOut : chatTheme.bubbleIn }]}>
      {message.reply_preview && (
        <View style={[styles.quote, { width: frame.width - 12 }]}>
          <ReplyQuote message={message} preview={message.reply_preview} isOwn={isOwn} />
        </View>
      )}
      <Pressable
        role="button"
        aria-label={isOwn ? 'Your photo' : 'Photo'}
        onPress={() => openPhoto(uri.shown)}
        onLongPress={() => openOptions(message)}
        delayLongPress={400}
        style={[styles.frame, frame]}
      >
        {uri.isMissing && <Icon name="image-outline" size={32} color={isOwn ? chatTheme.metaOut : chatTheme.metaIn} />}
        <CachedImage
          uri={uri.shown}
          contentFit="cover"
          transition={isRemoteImageUri(uri.shown) ? 200 : 0}
          style={StyleSheet.absoluteFill}
          backgroundCache
          onError={uri.fail}
        />
        {message.pending && (
          <View style={styles.busy}>
            <ActivityIndicator color="#FFFFFF" />
          </View>
        )}
        <View style={styles.badge}>
          <Text style={styles.time}>{getMessageTime(message)}</Text>
          <MessageReceipt state={resolveOutgoingReceiptState(message)} color={ON_PHOTO} readColor={chatTheme.readOut} />
        </View>
      </Pressable>
      {message.failed && (
        <Pressable role="button" aria-label="Retry" hitSlop={10} onPress={onRetry} style={styles.retry}>
          <Icon name="refresh" size={14} color="#FFFFFF" />
          <Text style={styles.retryLabel}>Retry</Text>
        </Pressable>
      )}
    </View>
  );
}

/** The file on the phone goes on being shown when the service has given the photo an address: no flash, no download. */
function useSteadyPhoto(body: string) {
  const [first, setFirst] = useState(body);
  const [missing, setMissing] = useState<string | null>(null);
  const isReplaced = first !== body && isRemoteImageUri(first);
  if (isReplaced) setFirst(body);
  const shown = isReplaced ? body : first;
  return {
    shown,
    isMissing: missing === shown,
    fail: () => (shown === body ? setMissing(body) : setFirst(body)),
  };
}

const styles = StyleSheet.create({
  bubble: { padding: 2, borderRadius: 22 },
  quote: { marginTop: space.xs, marginHorizontal: space.xs + 2 },
  frame: { alignItems: 'center', justifyContent: 'center', borderRadius: 20, overflow: 'hidden' },
  busy: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.35)',
  },
  badge: {
    position: 'absolute',
    right: space.sm,
    bottom: space.sm,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingVertical: 3,
    paddingHorizontal: space.sm,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(15,8,15,0.55)',
  },
  time: { ...type.caption, fontSize: 11, lineHeight: 15, color: '#FFFFFF' },
  retry: {
    position: 'absolute',
    top: space.md,
    left: space.md,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingVertical: 6,
    paddingHorizontal: space.md,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(120,20,30,0.92)',
  },
  retryLabel: { ...type.labelStrong, color: '#FFFFFF' },
});
