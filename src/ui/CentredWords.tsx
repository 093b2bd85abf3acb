/*
 * Supplies a round icon, a heading and a paragraph as separate pieces, all with centred content.
 * The emblem gets its colours from the caller, while the two texts look theirs up in the theme.
 * None of them sets its place on the screen, which is left to the parent.
 */
import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from './Icon';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

// What says one thing in the middle of a screen or a sheet is put together from these.

interface EmblemProps {
  icon: IconName;
  /**
   * Width and height alike; half of it is the corner radius, so 72 gives a radius of 36 and a full
   * circle.
   */
  size?: number;
  iconSize: number;
  color: string;
  fill: string;
}

export const Emblem = ({ icon, size = 72, iconSize, color, fill }: EmblemProps) => (
  <View style={[styles.emblem, { width: size, height: size, borderRadius: size / 2, backgroundColor: fill }]}>
    <Icon name={icon} size={iconSize} color={color} />
  </View>
);

export function CentredTitle({ text }: { text: string }) {
  const { colors } = useAppTheme();
  return (
    <Text role="heading" style={[styles.title, { color: colors.text }]}>
      {text}
    </Text>
  );
}

export function CentredText({ text, color = 'textMuted' }: { text: string; color?: 'textMuted' | 'textSoft' }) {
  const { colors } = useAppTheme();
  return <Text style={[styles.text, { color: colors[color] }]}>{text}</Text>;
}

/**
 * The sizes written after a spread replace those of the shared type.
 */
const styles = StyleSheet.create({
  emblem: { marginBottom: space.sm, alignItems: 'center', justifyContent: 'center' },
  title: { ...type.display, fontSize: 28, lineHeight: 34, textAlign: 'center' },
  text: { ...type.body, maxWidth: 320, textAlign: 'center' },
});
