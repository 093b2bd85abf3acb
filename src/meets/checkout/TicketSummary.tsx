import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Card } from '../../ui/Card';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { useKeyboardVisible } from '../../ui/useKeyboardVisible';

/** The height of a window below which there is no room for more than what is being written. */
const LOW_SCREEN = 400;

/** What is paid for; above the keyboard it takes a single line. */
export function TicketSummary({ title, priceLabel }: { title: string; priceLabel: string }) {
  const { colors } = useAppTheme();
  const isTyping = useKeyboardVisible();
  const { height } = useWindowDimensions();
  const price = <Text style={[type.bodyStrong, { color: colors.textSoft }]}>{priceLabel}</Text>;
  if (isTyping || height < LOW_SCREEN) {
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
