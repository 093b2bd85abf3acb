/*
 * Draws an icon in a round tinted badge and, when useIsShort says so, shrinks both together.
 */
import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../../ui/Icon';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space } from '../../ui/tokens';
import { useIsShort } from '../../ui/useRoom';

/** Opens a step that asks a favour rather than a question. */
export function StepEmblem({ icon }: { icon: IconName }) {
  const { colors } = useAppTheme();
  const isShort = useIsShort();
  return (
    <View style={[styles.emblem, isShort && styles.shortEmblem, { backgroundColor: colors.accentSoft }]}>
      <Icon name={icon} size={isShort ? 20 : 32} color={colors.accent} />
    </View>
  );
}

/**
 * Each radius is half its width, 36 of 72 and 20 of 40, and has to change with it to stay a
 * circle. The short style is applied after the full one and overrides its size.
 */
const styles = StyleSheet.create({
  emblem: {
    width: 72,
    height: 72,
    marginTop: space.lg,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
  },
  shortEmblem: { width: 40, height: 40, marginTop: space.xs, borderRadius: 20 },
});
