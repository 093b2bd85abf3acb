/*
 * Draws a chevron and a label as one button and leaves the way back to onPress.
 */
import { StyleSheet } from 'react-native';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { control, space, type } from '../../../ui/tokens';

/** Back within a step. */
export function BackLink({ label, onPress }: { label: string; onPress: () => void }) {
  const { colors } = useAppTheme();
  return (
    <PressableScale role="button" aria-label={label} onPress={onPress} style={styles.link}>
      <Icon name="chevron-back" size={18} color={colors.accent} />
      <Text style={[type.labelStrong, { color: colors.accent }]}>{label}</Text>
    </PressableScale>
  );
}

/**
 * Aligning to the start keeps the pressable area as wide as its content instead of the whole
 * column, and the negative margin pulls the chevron left by one small space.
 */
const styles = StyleSheet.create({
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: space.xs,
    minHeight: control.icon,
    marginLeft: -space.xs,
  },
});
