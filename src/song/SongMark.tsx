import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useAppTheme } from '../ui/ThemeProvider';

const HEIGHTS = ['55%', '100%', '75%'] as const;

/** The sign of everything about the own song; with a spinner while something is on its way. */
export function SongMark({ size = 96, busy = false }: { size?: number; busy?: boolean }) {
  const { colors } = useAppTheme();
  return (
    <View
      style={[styles.mark, { width: size, height: size, borderRadius: size / 2, backgroundColor: colors.accentSoft }]}
    >
      {busy ? (
        <ActivityIndicator size="large" color={colors.accent} />
      ) : (
        <View style={[styles.bars, { height: size * 0.34, gap: size * 0.07 }]}>
          {HEIGHTS.map((height) => (
            <View
              key={height}
              style={{ width: size * 0.075, height, borderRadius: size, backgroundColor: colors.accent }}
            />
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  mark: { alignItems: 'center', justifyContent: 'center' },
  bars: { flexDirection: 'row', alignItems: 'flex-end' },
});
