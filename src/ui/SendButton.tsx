/*
 * Draws a round button that shows an arrow, or a spinner while a message is on its way. It holds
 * no state: the caller says when sending begins and ends, and both props can switch the button
 * off.
 */
import { ActivityIndicator, StyleSheet } from 'react-native';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { useAppTheme } from './ThemeProvider';
import { control } from './tokens';

interface SendButtonProps {
  accessibilityLabel: string;
  onPress: () => void;
  /** There is nothing to send. */
  disabled: boolean;
  /**
   * Blocks presses as disabled does, which keeps a second press from sending again, and is
   * announced as busy.
   */
  isSending?: boolean;
}

/** Stands beside the field in which a message is written. */
export function SendButton({ accessibilityLabel, onPress, disabled, isSending = false }: SendButtonProps) {
  const { colors } = useAppTheme();
  // One flag drives the press, the spoken state and the dimming, so they can't disagree.
  const isOff = disabled || isSending;
  return (
    <PressableScale
      accessibilityRole="button"
      aria-label={accessibilityLabel}
      aria-disabled={isOff}
      aria-busy={isSending}
      disabled={isOff}
      onPress={onPress}
      style={[styles.button, { backgroundColor: colors.accent }, isOff && styles.off]}
    >
      {isSending ? (
        <ActivityIndicator size="small" color={colors.onAccent} />
      ) : (
        <Icon name="arrow-up" size={22} color={colors.onAccent} />
      )}
    </PressableScale>
  );
}

/**
 * Half the side as radius makes the square a circle, whatever size the token has.
 */
const styles = StyleSheet.create({
  button: {
    width: control.icon,
    height: control.icon,
    borderRadius: control.icon / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  off: { opacity: 0.4 },
});
