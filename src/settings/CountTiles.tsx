import { StyleSheet, View } from 'react-native';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';

interface CountTilesProps {
  tiles: readonly { label: string; value: string | number }[];
}

/** A few figures side by side. */
export function CountTiles({ tiles }: CountTilesProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.tiles}>
      {tiles.map(({ label, value }) => (
        <View key={label} accessible style={[styles.tile, { backgroundColor: colors.surfaceAccent }]}>
          <Text style={[type.heading, { color: colors.text }]}>{value}</Text>
          <Text style={[styles.label, { color: colors.textMuted }]}>{label}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', gap: space.sm },
  tile: {
    flex: 1,
    alignItems: 'center',
    gap: 2,
    paddingHorizontal: space.xs,
    paddingVertical: space.md,
    borderRadius: radius.row,
  },
  label: { ...type.caption, textAlign: 'center' },
});
