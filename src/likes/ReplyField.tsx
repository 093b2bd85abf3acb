import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { TextInput } from '../ui/TextInput';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, INPUT_CURSOR, INPUT_SELECTION, space, type } from '../ui/tokens';
import { MESSAGE_MAX_LENGTH, type MessageDraft } from './messageDraft';

interface ReplyFieldProps {
  reply: MessageDraft;
  isSending: boolean;
  onSend: () => void;
}

export function ReplyField({ reply, isSending, onSend }: ReplyFieldProps) {
  const { colors } = useAppTheme();
  const text = useStore(reply.state, (message) => message.text);
  const isOff = isSending || !text.trim();
  return (
    <View style={styles.row}>
      <TextInput
        value={text}
        onChangeText={reply.write}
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
      <PressableScale
        accessibilityRole="button"
        aria-label="Send reply"
        aria-disabled={isOff}
        aria-busy={isSending}
        disabled={isOff}
        onPress={onSend}
        style={[styles.send, { backgroundColor: colors.accent }, isOff && styles.off]}
      >
        {isSending ? (
          <ActivityIndicator size="small" color={colors.onAccent} />
        ) : (
          <Icon name="arrow-up" size={22} color={colors.onAccent} />
        )}
      </PressableScale>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  field: { ...type.body, flex: 1, minWidth: 0, height: 48, paddingHorizontal: space.lg, borderRadius: 24 },
  send: {
    width: control.icon,
    height: control.icon,
    borderRadius: control.icon / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  off: { opacity: 0.4 },
});
