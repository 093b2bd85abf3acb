import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from './Icon';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, space, type } from './tokens';

/** Something to know before going on. */
export function Notice({ icon, text }: { icon: IconName; text: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.notice, { backgroundColor: colors.surfaceAccent }]}>
      <Icon name={icon} size={18} color={colors.accent} />
      <Text style={[styles.text, { color: colors.textSoft }]}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  notice: { flexDirection: 'row', gap: space.sm, padding: space.md, borderRadius: radius.row },
  text: { ...type.label, flex: 1 },
});
