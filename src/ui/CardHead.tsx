/*
 * Puts an accent-coloured icon beside a title, marked as a heading for screen readers, with a
 * muted line of explanation below it.
 */
import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from './Icon';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

/** Says what a card is about, where that takes more than its section's title. */
export function CardHead({ icon, title, text }: { icon: IconName; title: string; text: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.head}>
      <Icon name={icon} size={20} color={colors.accent} />
      <View style={styles.texts}>
        <Text role="heading" style={[type.bodyStrong, { color: colors.text }]}>
          {title}
        </Text>
        <Text style={[type.label, { color: colors.textMuted }]}>{text}</Text>
      </View>
    </View>
  );
}

/**
 * The texts take the width that the icon leaves, so long ones wrap beside it and not under it.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', gap: space.md },
  texts: { flex: 1 },
});
