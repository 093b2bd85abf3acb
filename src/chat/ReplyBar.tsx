/*
 * Shows above the field which message is being answered, with its writer, a one-line preview and a
 * cross to cancel. It holds no state: ChatComposer mounts it while a reply is chosen, and both
 * cancelling and sending clear that choice.
 */
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { getReplyPreviewText } from './conversation/chatPreview';
import type { DisplayMessage } from './conversation/chatTypes';

interface ReplyBarProps {
  message: DisplayMessage;
  /**
   * The other person's name, used when the message isn't the member's own; those read "You".
   */
  name: string;
  onCancel: () => void;
}

/** The message that the next one answers. */
export function ReplyBar({ message, name, onCancel }: ReplyBarProps) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.bar, { borderColor: colors.border }]}>
      <View style={[styles.mark, { backgroundColor: colors.accent }]} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={[type.labelStrong, { color: colors.accent }]}>
          {message.sender === 'me' ? 'You' : name}
        </Text>
        <Text numberOfLines={1} style={[type.label, { color: colors.textMuted }]}>
          {getReplyPreviewText(message.body, message.message_type)}
        </Text>
      </View>
      <IconButton name="close" accessibilityLabel="Cancel the reply" variant="plain" onPress={onCancel} />
    </View>
  );
}

/**
 * The coloured mark has a width of 3 but no height. Stretching makes it as tall as the two lines
 * of text beside it.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    marginBottom: space.sm,
    paddingLeft: space.lg,
    paddingRight: space.md,
    paddingVertical: 6,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  mark: { width: 3, alignSelf: 'stretch', borderRadius: 2 },
  words: { flex: 1 },
});
