/*
 * Draws a labelled checkbox row that keeps no state of its own: the tick follows the visible prop,
 * and a press only calls back, so nothing changes until the parent passes a new value.
 */
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { Pressable } from '../../ui/Pressable';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { control, space, type } from '../../ui/tokens';

interface VisibilityToggleProps {
  /** Others see the answer. */
  visible: boolean;
  /**
   * Gets no value: the owner has to work out the new state from its own.
   */
  onToggle: () => void;
}

export function VisibilityToggle({ visible, onToggle }: VisibilityToggleProps) {
  const { colors } = useAppTheme();
  // The whole row is the checkbox, so its label can be pressed too. The unticked border appends
  // CC, an alpha of 204 of 255 or 80%, which works only while textMuted is a six-digit hex colour.
  return (
    <Pressable
      role="checkbox"
      aria-checked={visible}
      aria-label="Visible on profile"
      onPress={onToggle}
      style={({ pressed }) => [styles.row, { borderTopColor: colors.border }, pressed && styles.pressed]}
    >
      <View
        style={[
          styles.box,
          visible
            ? { backgroundColor: colors.accent, borderColor: colors.accent }
            : { backgroundColor: colors.inputBg, borderColor: `${colors.textMuted}CC` },
        ]}
      >
        {visible && <Icon name="checkmark" size={16} color={colors.onAccent} />}
      </View>
      <Text style={[type.body, { color: colors.text }]}>Visible on profile</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: control.height,
    borderTopWidth: 1,
  },
  pressed: { opacity: 0.6 },
  box: { width: 24, height: 24, borderWidth: 2, borderRadius: 8, alignItems: 'center', justifyContent: 'center' },
});
