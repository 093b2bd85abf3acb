/*
 * Stacks rows inside a single card, with a hairline above each row but the first.
 */
import { StyleSheet, View } from 'react-native';
import { Card } from './Card';
import { Row, type RowProps } from './Row';
import { useAppTheme } from './ThemeProvider';
import { space } from './tokens';

interface RowGroupProps {
  /**
   * Titles serve as keys, so they must differ within a group. The style is left out because the
   * group sets its own.
   */
  rows: readonly Omit<RowProps, 'style'>[];
}

/** Rows that belong together, in one card. */
export function RowGroup({ rows }: RowGroupProps) {
  const { colors } = useAppTheme();
  return (
    <Card style={styles.card}>
      {rows.map((row, index) => (
        <View key={row.title} style={index > 0 && [styles.line, { borderTopColor: colors.border }]}>
          <Row {...row} style={styles.row} />
        </View>
      ))}
    </Card>
  );
}

/**
 * The card clips its rows, and they give up their own borders and corners to look like one piece.
 */
const styles = StyleSheet.create({
  card: { gap: 0, padding: 0, overflow: 'hidden' },
  line: { borderTopWidth: StyleSheet.hairlineWidth },
  row: { paddingHorizontal: space.lg, borderWidth: 0, borderRadius: 0 },
});
