/*
 * Holds the wording styles that the steps of a date share: a heading, a muted note, and the two
 * together as a question.
 */
import { StyleSheet, View } from 'react-native';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';

/**
 * Has the role of a heading, so that screen readers can jump to it.
 */
export function DateTitle({ text }: { text: string }) {
  const { colors } = useAppTheme();
  return (
    <Text role="heading" style={[type.name, { color: colors.text }]}>
      {text}
    </Text>
  );
}

export function DateNote({ text, isCentred = false }: { text: string; isCentred?: boolean }) {
  const { colors } = useAppTheme();
  // When the note isn't centred, the style list holds "false" in that place, which React Native
  // skips.
  return <Text style={[type.label, isCentred && styles.centred, { color: colors.textMuted }]}>{text}</Text>;
}

/** What a step asks, and what is good to know about it. */
export const DateQuestion = ({ title, note }: { title: string; note: string }) => (
  <View style={styles.question}>
    <DateTitle text={title} />
    <DateNote text={note} />
  </View>
);

const styles = StyleSheet.create({ centred: { textAlign: 'center' }, question: { gap: space.xs } });
