/*
 * Draws a View with the theme's surface colour, a border and even gaps between its children.
 */
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native';
import { useAppTheme } from './ThemeProvider';
import { radius, space } from './tokens';

interface CardProps extends ViewProps {
  style?: StyleProp<ViewStyle>;
}

/** What belongs together, on a surface of its own. */
export function Card({ style, ...rest }: CardProps) {
  const { colors } = useAppTheme();
  // `style` is taken out of the other props and put last, so a caller adds to the card's look and
  // doesn't replace it.
  return (
    <View {...rest} style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }, style]} />
  );
}

const styles = StyleSheet.create({
  card: { gap: space.md, padding: space.lg, borderWidth: 1, borderRadius: radius.card },
});
