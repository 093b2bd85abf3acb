import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Icon, type IconName } from './Icon';
import { PressableScale } from './PressableScale';
import { useAppTheme } from './ThemeProvider';
import type { ThemeColors } from './themes';
import { control } from './tokens';

export type IconButtonVariant = 'surface' | 'accent' | 'overlay' | 'plain';

interface IconButtonProps {
  name: IconName;
  accessibilityLabel: string;
  onPress?: () => void;
  variant?: IconButtonVariant;
  size?: number;
  iconSize?: number;
  color?: string;
  disabled?: boolean;
  /** What it began is still under way. */
  busy?: boolean;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

function variantLook(variant: IconButtonVariant, colors: ThemeColors): { box: ViewStyle; icon: string } {
  switch (variant) {
    case 'accent':
      return { box: { backgroundColor: colors.accent }, icon: colors.onAccent };
    case 'overlay':
      return { box: { backgroundColor: 'rgba(20,10,20,0.5)' }, icon: '#FFFFFF' };
    case 'plain':
      return { box: { backgroundColor: 'transparent' }, icon: colors.text };
    default:
      return {
        box: { backgroundColor: colors.surface, borderWidth: 1, borderColor: colors.border },
        icon: colors.text,
      };
  }
}

export function IconButton({
  name,
  accessibilityLabel,
  onPress,
  variant = 'surface',
  size = control.icon,
  iconSize = 20,
  color,
  busy = false,
  disabled = busy,
  style,
  testID,
}: IconButtonProps) {
  const { colors } = useAppTheme();
  const look = variantLook(variant, colors);
  return (
    <PressableScale
      accessibilityRole="button"
      aria-label={accessibilityLabel}
      aria-disabled={disabled}
      aria-busy={busy}
      disabled={disabled}
      hitSlop={Math.max(0, (control.icon - size) / 2)}
      onPress={onPress}
      style={[styles.circle, { width: size, height: size, borderRadius: size / 2 }, look.box, style]}
      testID={testID}
    >
      <Icon name={name} size={iconSize} color={disabled ? colors.textMuted : (color ?? look.icon)} />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  circle: { alignItems: 'center', justifyContent: 'center' },
});
