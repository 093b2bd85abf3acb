import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../../ui/Icon';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space } from '../../ui/tokens';

/** Opens a step that asks a favour rather than a question. */
export function StepEmblem({ icon }: { icon: IconName }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.emblem, { backgroundColor: colors.accentSoft }]}>
      <Icon name={icon} size={32} color={colors.accent} />
    </View>
  );
}

const styles = StyleSheet.create({
  emblem: {
    width: 72,
    height: 72,
    marginTop: space.lg,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
