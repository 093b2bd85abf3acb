import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { GROWING_FIELD } from '../device/growingField';
import { Avatar } from '../ui/Avatar';
import { BottomSheet } from '../ui/BottomSheet';
import { Button } from '../ui/Button';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { TextInput } from '../ui/TextInput';
import { useAppTheme } from '../ui/ThemeProvider';
import { INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from '../ui/tokens';
import { useIsShort } from '../ui/useRoom';
import type { ReachOutComposer } from './likesSent';
import { MESSAGE_MAX_LENGTH } from './messageDraft';

interface ReachOutSheetProps {
  composer: ReachOutComposer;
  isSending: boolean;
  onSend: () => void;
  onClose: () => void;
}

/** Takes the one message that a member may send before there is a match. */
export function ReachOutSheet({ composer: { profile, draft }, isSending, onSend, onClose }: ReachOutSheetProps) {
  const { colors } = useAppTheme();
  const isShort = useIsShort();
  const text = useStore(draft.state, (message) => message.text);
  return (
    // A touch beside the sheet is easily made: it doesn't hide a message that is on its way.
    <BottomSheet visible onClose={() => !isSending && onClose()}>
      <IconButton
        name="close"
        accessibilityLabel="Close message"
        variant="plain"
        onPress={onClose}
        style={styles.close}
      />
      <View style={styles.person}>
        {/* The keyboard comes with the sheet: the button has to fit above it. */}
        {!isShort && <Avatar uri={profile.photo_url} size={72} />}
        <Text
          role="heading"
          style={[type.heading, styles.centred, isShort && styles.shortTitle, { color: colors.text }]}
        >
          {`Priority reach-out to ${profile.name}`}
        </Text>
        <Text style={[type.body, styles.centred, { color: colors.textMuted }]}>
          Send one message. Chat unlocks when they reply.
        </Text>
      </View>
      <TextInput
        autoFocus
        multiline
        readOnly={isSending}
        maxLength={MESSAGE_MAX_LENGTH}
        value={text}
        onChangeText={draft.write}
        placeholder="Write something thoughtful..."
        placeholderTextColor={colors.textMuted}
        aria-label={`Message to ${profile.name}`}
        cursorColor={INPUT_CURSOR}
        selectionColor={INPUT_SELECTION}
        style={[
          styles.field,
          isShort && styles.shortField,
          GROWING_FIELD,
          { color: colors.text, backgroundColor: colors.inputBg, outlineColor: colors.accent },
        ]}
      />
      <Button label="Send message" icon="paper-plane" loading={isSending} disabled={!text.trim()} onPress={onSend} />
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  close: { position: 'absolute', top: space.sm, right: space.sm, zIndex: 1 },
  person: { alignItems: 'center', gap: space.sm },
  centred: { alignSelf: 'stretch', textAlign: 'center' },
  // Without the photo above it, the title stands as high as the cross.
  shortTitle: { ...type.subheading, paddingHorizontal: space.xxxl },
  field: {
    ...type.body,
    minHeight: 118,
    maxHeight: 180,
    padding: space.lg,
    borderRadius: radius.control,
    textAlignVertical: 'top',
  },
  shortField: { minHeight: 82, maxHeight: 82 },
});
