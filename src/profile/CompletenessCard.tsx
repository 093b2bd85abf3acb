import { StyleSheet, View } from 'react-native';
import type { ProfileCompletionState } from '../answers/profileCompletion';
import { PressableScale } from '../ui/PressableScale';
import { ProgressBar } from '../ui/ProgressBar';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';

const MOST_LISTED = 5;

interface CompletenessCardProps {
  completion: Pick<ProfileCompletionState, 'score' | 'missing'>;
  onPress: () => void;
}

export function CompletenessCard({ completion: { score, missing }, onPress }: CompletenessCardProps) {
  const { colors } = useAppTheme();
  const unlisted = missing.length - MOST_LISTED;
  return (
    <PressableScale
      role="button"
      onPress={onPress}
      pressScale={0.985}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      <View style={styles.titles}>
        <Text style={[type.subheading, { color: colors.text }]}>Profile completeness</Text>
        <Text style={[type.subheading, { color: colors.accent }]}>{`${score}%`}</Text>
      </View>
      <ProgressBar percent={score} />
      {missing.length > 0 && (
        <View style={styles.list}>
          <Text style={[type.label, { color: colors.textSoft }]}>
            Profile info not complete. Go to Edit Profile and update:
          </Text>
          {missing.slice(0, MOST_LISTED).map((label) => (
            <Text key={label} style={[type.label, { color: colors.danger }]}>{`Required: ${label}`}</Text>
          ))}
          {unlisted > 0 && (
            <Text style={[type.label, { color: colors.danger }]}>
              {`+${unlisted} more required item${unlisted === 1 ? '' : 's'}`}
            </Text>
          )}
        </View>
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: { gap: space.md, padding: space.lg, borderWidth: 1, borderRadius: radius.card },
  titles: { flexDirection: 'row', justifyContent: 'space-between' },
  list: { gap: space.xs },
});
