import { StyleSheet } from 'react-native';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { type } from '../ui/tokens';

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
  return <Text style={[type.label, isCentred && styles.centred, { color: colors.textMuted }]}>{text}</Text>;
}

const styles = StyleSheet.create({ centred: { textAlign: 'center' } });
