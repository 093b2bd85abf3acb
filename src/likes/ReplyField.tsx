import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { SendButton } from '../ui/SendButton';
import { TextInput } from '../ui/TextInput';
import { useAppTheme } from '../ui/ThemeProvider';
import { INPUT_CURSOR, INPUT_SELECTION, space, type } from '../ui/tokens';
import { MESSAGE_MAX_LENGTH, type MessageDraft } from './messageDraft';

interface ReplyFieldProps {
  reply: MessageDraft;
  isSending: boolean;
  onSend: () => void;
}

export function ReplyField({ reply, isSending, onSend }: ReplyFieldProps) {
  const { colors } = useAppTheme();
  const text = useStore(reply.state, (message) => message.text);
  return (
    <View style={styles.row}>
      <TextInput
        value={text}
        onChangeText={reply.write}
        readOnly={isSending}
        maxLength={MESSAGE_MAX_LENGTH}
        placeholder="Write a reply..."
        placeholderTextColor={colors.textMuted}
        aria-label="Reply"
        returnKeyType="send"
        submitBehavior="submit"
        onSubmitEditing={onSend}
        cursorColor={INPUT_CURSOR}
        selectionColor={INPUT_SELECTION}
        style={[styles.field, { color: colors.text, backgroundColor: colors.inputBg, outlineColor: colors.accent }]}
      />
      <SendButton accessibilityLabel="Send reply" disabled={!text.trim()} isSending={isSending} onPress={onSend} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  field: { ...type.body, flex: 1, minWidth: 0, height: 48, paddingHorizontal: space.lg, borderRadius: 24 },
});
