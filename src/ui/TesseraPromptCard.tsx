import { StyleSheet, useWindowDimensions } from 'react-native';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { FONT } from './fonts';
import { ProfileCardBox } from './ProfileCardBox';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';

interface TesseraPromptCardProps {
  question: string;
  answer: string;
  /** Asks the member for an answer where one is missing. */
  showPlaceholder?: boolean;
}

export function TesseraPromptCard({ question, answer, showPlaceholder = false }: TesseraPromptCardProps) {
  const { colors } = useAppTheme();
  const window = useWindowDimensions();
  const maxWidth = Math.max(180, Math.floor(window.width - 76));
  const text = decodeHtmlEntities(answer);
  const answered = text.trim() !== '';
  if (!answered && !showPlaceholder) return null;
  return (
    <ProfileCardBox style={styles.card}>
      <Text allowFontScaling={false} style={[styles.question, { maxWidth, color: colors.textMuted }]}>
        {decodeHtmlEntities(question)}
      </Text>
      {answered ? (
        <Text allowFontScaling={false} style={[styles.answer, { maxWidth, color: colors.text }]}>
          {text}
        </Text>
      ) : (
        <Text allowFontScaling={false} style={[styles.placeholder, { maxWidth, color: colors.textMuted }]}>
          Add your answer…
        </Text>
      )}
    </ProfileCardBox>
  );
}

const styles = StyleSheet.create({
  card: { width: '100%', gap: 10, paddingTop: 26, paddingBottom: 28 },
  question: { fontFamily: FONT.medium, fontSize: 13, lineHeight: 18 },
  answer: { fontFamily: FONT.serif, fontSize: 27, lineHeight: 34 },
  placeholder: { fontFamily: FONT.regular, fontSize: 17, lineHeight: 24, fontStyle: 'italic' },
});
