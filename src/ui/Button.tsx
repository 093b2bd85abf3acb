/*
 * Draws the app's standard button on PressableScale: the variant picks a fill and a content
 * colour, and the content is an icon with a label, or a spinner while loading. A caller's `style`
 * comes last and can override the rest.
 */
import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Icon, type IconName } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import type { ThemeColors } from './themes';
import { control, radius, space, type } from './tokens';

/**
 * A new name that variantColors doesn't list gets the primary colours without a type error.
 */
export type ButtonVariant = 'primary' | 'secondary' | 'ghost' | 'danger' | 'gold';

export interface ButtonProps {
  label: string;
  onPress?: () => void;
  variant?: ButtonVariant;
  compact?: boolean;
  icon?: IconName;
  /**
   * Blocks presses and swaps the icon for a spinner. The label goes too, unless `loadingLabel`
   * replaces it.
   */
  loading?: boolean;
  /** The words beside the spinner, in the label's place. */
  loadingLabel?: string;
  /**
   * Blocks presses as loading does, but also fades the button to 0.45.
   */
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  /**
   * Without it a screen reader gets `loadingLabel` during loading, if there is one, and otherwise
   * `label`. A button that shows only a spinner therefore still has a name.
   */
  accessibilityLabel?: string;
  accessibilityHint?: string;
  testID?: string;
}

const ICON_SIZE = 18;

/**
 * `content` colours the label, the icon and the spinner alike, so it has to be readable on `fill`.
 * Danger and gold use a fixed content colour in both themes.
 */
function variantColors(variant: ButtonVariant, colors: ThemeColors): { fill: string; content: string } {
  switch (variant) {
    case 'secondary':
      return { fill: colors.surfaceMuted, content: colors.text };
    case 'ghost':
      return { fill: 'transparent', content: colors.accent };
    case 'danger':
      return { fill: colors.danger, content: '#FFFFFF' };
    case 'gold':
      return { fill: colors.gold, content: '#1A0F1A' };
    default:
      return { fill: colors.accent, content: colors.onAccent };
  }
}

export function Button({
  label,
  onPress,
  variant = 'primary',
  compact = false,
  icon,
  loading = false,
  loadingLabel,
  disabled = false,
  style,
  accessibilityLabel = (loading && loadingLabel) || label,
  accessibilityHint,
  testID,
}: ButtonProps) {
  // isDark matters only for the outline of the secondary variant. There "40" is appended to
  // textMuted as its alpha, 64 of 255 or about a quarter, which requires that theme colour to be a
  // six-digit hex value.
  const { isDark, colors } = useAppTheme();
  const { fill, content } = variantColors(variant, colors);
  const inactive = disabled || loading;
  return (
    <PressableScale
      accessibilityRole="button"
      accessibilityHint={accessibilityHint}
      aria-label={accessibilityLabel}
      aria-disabled={inactive}
      aria-busy={loading}
      disabled={inactive}
      onPress={onPress}
      style={[
        styles.button,
        compact && styles.compact,
        { backgroundColor: fill },
        // In the dark, its fill is also that of the sheets it lies on.
        variant === 'secondary' && isDark && { borderWidth: 1, borderColor: `${colors.textMuted}40` },
        disabled && styles.disabled,
        style,
      ]}
      testID={testID}
    >
      {loading && <ActivityIndicator color={content} />}
      {!loading && icon && <Icon name={icon} size={ICON_SIZE} color={content} />}
      {(!loading || loadingLabel) && (
        <Text style={[styles.label, { color: content }]}>{loading ? loadingLabel : label}</Text>
      )}
    </PressableScale>
  );
}

/**
 * The heights are minimums and the label may shrink, so a long label wraps and makes the button
 * taller instead of running out of it.
 */
const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    minHeight: control.height,
    paddingHorizontal: space.xl,
    paddingVertical: space.sm,
    borderRadius: radius.control,
  },
  compact: { minHeight: control.heightCompact, paddingHorizontal: space.lg },
  disabled: { opacity: 0.45 },
  label: { ...type.button, flexShrink: 1, textAlign: 'center' },
});
