/*
 * Draws a thin track with a bar whose width is a percentage of it, and describes the progress to a
 * screen reader when a label is given.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useAppTheme } from './ThemeProvider';
import { radius } from './tokens';

interface ProgressBarProps {
  /**
   * Expected from 0 to 100 and not clamped here: 40 becomes a width of '40%' and a spoken value of
   * 40.
   */
  percent: number;
  /** What a screen reader says; without it, a text beside the bar says the same. */
  label?: string;
  style?: StyleProp<ViewStyle>;
}

export function ProgressBar({ percent, label, style }: ProgressBarProps) {
  const { colors } = useAppTheme();
  // Without a label this spreads nothing, so the track gets no progressbar role.
  const spoken = label && {
    role: 'progressbar' as const,
    'aria-label': label,
    'aria-valuemin': 0,
    'aria-valuemax': 100,
    'aria-valuenow': percent,
  };
  return (
    <View {...spoken} style={[styles.track, { backgroundColor: colors.surfaceMuted }, style]}>
      <View style={[styles.bar, { width: `${percent}%`, backgroundColor: colors.accent }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  track: { alignSelf: 'stretch', height: 6, borderRadius: radius.pill, overflow: 'hidden' },
  bar: { height: 6, borderRadius: radius.pill },
});
