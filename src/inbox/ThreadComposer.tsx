import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { CachedImage } from '../media/CachedImage';
import { IconButton } from '../ui/IconButton';
import { MessageField } from '../ui/MessageField';
import { SendButton } from '../ui/SendButton';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { useOneAtATime } from '../ui/useOneAtATime';
import { changeDraft, type InboxThread } from './inboxThread';
import { canSend, choosePhoto, removePhoto } from './threadSending';

interface ThreadComposerProps {
  view: InboxThread;
  onFocus: () => void;
  onSend: () => void;
}

export function ThreadComposer({ view, onFocus, onSend }: ThreadComposerProps) {
  const { colors } = useAppTheme();
  const draft = useStore(view.state, (state) => state.draft);
  const isSending = useStore(view.state, (state) => state.isSending);
  const { run } = useOneAtATime<'photo'>();
  const { body, photo } = draft;
  const placeholder = view.threadId === null ? 'Write your message' : 'Reply';
  return (
    <View style={{ backgroundColor: colors.background, paddingBottom: space.md }}>
      {photo && (
        <View style={[styles.photo, { backgroundColor: colors.surface, borderColor: colors.border }]}>
          <CachedImage uri={photo.uri} contentFit="cover" style={styles.thumbnail} />
          <View style={styles.texts}>
            <Text style={[type.labelStrong, { color: colors.text }]}>Photo ready to send</Text>
            <Text style={[type.caption, { color: colors.textMuted }]}>You can add a note or send it on its own.</Text>
          </View>
          <IconButton
            name="close"
            accessibilityLabel="Remove attached photo"
            variant="plain"
            disabled={isSending}
            onPress={() => removePhoto(view)}
          />
        </View>
      )}
      <View style={styles.row}>
        <IconButton
          name="image-outline"
          accessibilityLabel="Attach screenshot or photo"
          variant="plain"
          iconSize={24}
          color={colors.accent}
          disabled={isSending}
          onPress={() => run('photo', () => choosePhoto(view))}
        />
        <MessageField
          label="Message"
          placeholder={photo ? 'Add a note (optional)' : placeholder}
          value={body}
          onChangeText={(typed) => changeDraft(view, { body: typed })}
          onFocus={onFocus}
        />
        <SendButton
          accessibilityLabel="Send message"
          disabled={!canSend(view, draft)}
          isSending={isSending}
          onPress={onSend}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  photo: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    marginHorizontal: space.md,
    marginTop: space.sm,
    padding: space.sm,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  thumbnail: { width: 64, height: 64, borderRadius: radius.chip },
  texts: { flex: 1 },
  row: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: space.xs,
    paddingTop: space.sm,
    paddingHorizontal: space.md,
  },
});
