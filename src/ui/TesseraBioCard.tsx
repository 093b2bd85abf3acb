import { StyleSheet } from 'react-native';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { ProfileCardBox } from './ProfileCardBox';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

interface TesseraBioCardProps {
  bio: string | null | undefined;
  title: string;
  /** Asks the member for a bio where one is missing. */
  showPlaceholder?: boolean;
}

export function TesseraBioCard({ bio, title, showPlaceholder = false }: TesseraBioCardProps) {
  const { colors } = useAppTheme();
  const text = decodeHtmlEntities(bio).trim();
  if (!text && !showPlaceholder) return null;
  return (
    <ProfileCardBox style={styles.card}>
      <Text accessibilityRole="header" style={[type.eyebrow, { color: colors.textMuted }]}>
        {decodeHtmlEntities(title)}
      </Text>
      {text ? (
        <Text style={[styles.body, { color: colors.text }]}>{text}</Text>
      ) : (
        <Text style={[styles.body, styles.placeholder, { color: colors.textMuted }]}>
          Add a short bio so people understand your vibe before they message you.
        </Text>
      )}
    </ProfileCardBox>
  );
}

const styles = StyleSheet.create({
  card: { gap: space.sm },
  body: { ...type.body, fontSize: 16, lineHeight: 24 },
  placeholder: { fontStyle: 'italic' },
});
