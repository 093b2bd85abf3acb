import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CHAT_TEXT } from '../chat/messages/ChatBubble';
import { getChatTheme } from '../chat/messages/chatTheme';
import { FRAME_LIMITS, imageFrame, type Size } from '../chat/messages/imageFrame';
import { CachedImage } from '../media/CachedImage';
import type { CommunicationMessage } from '../services/api/inboxApi';
import { Icon } from '../ui/Icon';
import { Pressable } from '../ui/Pressable';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { formatMessageTime } from '../ui/timeFormats';
import { radius, space, type } from '../ui/tokens';

interface ThreadMessageProps {
  message: CommunicationMessage;
  openPhoto: (url: string) => void;
}

export function ThreadMessage({ message, openPhoto }: ThreadMessageProps) {
  const { body, attachment_url, attachment_mime_type, created_at, sender_type } = message;
  const isOwn = sender_type === 'user';
  const time = formatMessageTime(created_at);
  const hasPhoto = Boolean(attachment_url || attachment_mime_type);
  return (
    <View style={[styles.message, isOwn && styles.own]}>
      {attachment_url && <Photo url={attachment_url} time={time} onPress={() => openPhoto(attachment_url)} />}
      {hasPhoto && !attachment_url && (
        <Bubble isOwn={isOwn} text="Photo unavailable. Refresh the thread to try again." />
      )}
      {(body || !hasPhoto) && (
        <Bubble
          isOwn={isOwn}
          text={body}
          head={hasPhoto ? '' : [isOwn ? 'You' : 'Livoza', time].filter(Boolean).join(' · ')}
        />
      )}
    </View>
  );
}

function Bubble({ isOwn, head, text }: { isOwn: boolean; head?: string; text: string }) {
  const chat = getChatTheme(useAppTheme());
  return (
    <View
      style={[
        styles.bubble,
        isOwn
          ? { backgroundColor: chat.bubbleOut, borderBottomRightRadius: 6 }
          : { backgroundColor: chat.bubbleIn, borderBottomLeftRadius: 6 },
      ]}
    >
      {Boolean(head) && <Text style={[type.caption, { color: isOwn ? chat.metaOut : chat.metaIn }]}>{head}</Text>}
      {Boolean(text) && (
        <Text selectable style={[styles.text, { color: isOwn ? chat.textOut : chat.textIn }]}>
          {text}
        </Text>
      )}
    </View>
  );
}

function Photo({ url, time, onPress }: { url: string; time: string; onPress: () => void }) {
  const { colors } = useAppTheme();
  const [size, setSize] = useState<Partial<Size>>({});
  const [missing, setMissing] = useState<string | null>(null);
  return (
    <Pressable
      role="button"
      aria-label="Open attached photo"
      onPress={onPress}
      style={[styles.photo, { backgroundColor: colors.surfaceMuted }, imageFrame(size, FRAME_LIMITS)]}
    >
      {missing === url && <Icon name="image-outline" size={32} color={colors.textMuted} />}
      <CachedImage
        uri={url}
        contentFit="cover"
        cachePolicy="none"
        transition={200}
        onLoad={({ source: { width, height } }) => setSize({ width, height })}
        onError={() => setMissing(url)}
        style={StyleSheet.absoluteFill}
      />
      {time !== '' && (
        <Text allowFontScaling={false} style={styles.time}>
          {time}
        </Text>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  message: { maxWidth: '84%', alignSelf: 'flex-start', alignItems: 'flex-start', gap: space.xs },
  own: { alignSelf: 'flex-end', alignItems: 'flex-end' },
  bubble: {
    // Else a long word, such as an address, makes it wider in a browser.
    maxWidth: '100%',
    gap: 2,
    paddingVertical: space.sm,
    paddingHorizontal: 13,
    borderRadius: 18,
  },
  text: CHAT_TEXT,
  photo: { alignItems: 'center', justifyContent: 'center', borderRadius: 20, overflow: 'hidden' },
  time: {
    ...type.caption,
    position: 'absolute',
    right: space.sm,
    bottom: space.sm,
    paddingVertical: 2,
    paddingHorizontal: space.sm,
    borderRadius: radius.pill,
    color: '#FFFFFF',
    backgroundColor: 'rgba(15,8,15,0.55)',
    overflow: 'hidden',
  },
});
