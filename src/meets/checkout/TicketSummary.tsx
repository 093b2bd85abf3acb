import { StyleSheet, View } from 'react-native';
import { Card } from '../../ui/Card';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { useKeyboardVisible } from '../../ui/useKeyboardVisible';

/** What is paid for; above the keyboard it takes a single line. */
export function TicketSummary({ title, priceLabel }: { title: string; priceLabel: string }) {
  const { colors } = useAppTheme();
  const isTyping = useKeyboardVisible();
  const price = <Text style={[type.bodyStrong, { color: colors.textSoft }]}>{priceLabel}</Text>;
  if (isTyping) {
    return (
      <View style={styles.line}>
        <Text role="heading" numberOfLines={1} style={[type.bodyStrong, styles.lineTitle, { color: colors.text }]}>
          {title}
        </Text>
        {price}
      </View>
    );
  }
  return (
    <Card style={styles.card}>
      <Text style={[type.eyebrow, { color: colors.accent }]}>Livoza Meets ticket</Text>
      <Text role="heading" style={[type.heading, { color: colors.text }]}>
        {title}
      </Text>
      {price}
    </Card>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: space.md, marginBottom: -space.md },
  lineTitle: { flex: 1 },
  card: { gap: space.xs },
});
