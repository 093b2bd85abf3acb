/*
 * Lays out a list of interests as pills that wrap from line to line inside a profile card.
 */
import { StyleSheet, View } from 'react-native';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { ProfileCardBox } from './ProfileCardBox';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, space, type } from './tokens';

/**
 * Each raw string is also its pill's key, so the list should hold no duplicates; entities are
 * decoded only for display.
 */
export function ProfileInterests({ interests }: { interests: readonly string[] }) {
  const { colors } = useAppTheme();
  // An empty list leaves out the card and its header too. The theme hook stands above this return
  // because hooks must run on each render.
  if (interests.length === 0) return null;
  return (
    <ProfileCardBox>
      <Text accessibilityRole="header" style={[styles.title, { color: colors.textMuted }]}>
        Interests
      </Text>
      <View style={styles.pills}>
        {interests.map((interest) => (
          <View key={interest} style={[styles.pill, { backgroundColor: colors.surfaceMuted }]}>
            <Text style={[type.label, { color: colors.text }]}>{decodeHtmlEntities(interest)}</Text>
          </View>
        ))}
      </View>
    </ProfileCardBox>
  );
}

/**
 * The maxWidth keeps a long interest inside the card, where its text can wrap.
 */
const styles = StyleSheet.create({
  title: { ...type.eyebrow, marginBottom: space.md },
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  pill: { maxWidth: '100%', paddingHorizontal: 14, paddingVertical: space.sm, borderRadius: radius.pill },
});
