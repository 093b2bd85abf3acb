import { View } from 'react-native';
import { Icon, type IconName } from '../../ui/Icon';
import { Pressable } from '../../ui/Pressable';
import { useAppTheme } from '../../ui/ThemeProvider';
import type { ReceiptState } from '../conversation/socketMessage';

interface MessageReceiptProps {
  state: ReceiptState | null;
  color: string;
  readColor: string;
  /** Makes the mark of a failed message a button. */
  onRetry?: () => void;
}

const MARKS: Readonly<Record<ReceiptState, { icon: IconName; label: string }>> = {
  sending: { icon: 'time-outline', label: 'Sending' },
  sent: { icon: 'checkmark', label: 'Sent' },
  delivered: { icon: 'checkmark-done', label: 'Delivered' },
  read: { icon: 'checkmark-done', label: 'Read' },
  failed: { icon: 'alert-circle', label: 'Not sent' },
};

/** How far an own message got. */
export function MessageReceipt({ state, color, readColor, onRetry }: MessageReceiptProps) {
  const { colors } = useAppTheme();
  if (!state) return null;
  const { icon, label } = MARKS[state];
  if (state === 'failed' && onRetry) {
    return (
      <Pressable
        role="button"
        aria-label="Not sent. Retry message"
        accessibilityHint="Sends this message again"
        hitSlop={16}
        onPress={onRetry}
      >
        <Icon name={icon} size={15} color={colors.danger} />
      </Pressable>
    );
  }
  const tints: Partial<Record<ReceiptState, string>> = { read: readColor, failed: colors.danger };
  return (
    <View accessible role="img" aria-label={label}>
      <Icon name={icon} size={13} color={tints[state] ?? color} />
    </View>
  );
}
