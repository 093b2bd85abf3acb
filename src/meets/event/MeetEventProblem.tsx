import { StyleSheet } from 'react-native';
import { useStore } from 'zustand';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { control, GUTTER, radius, space, type } from '../../ui/tokens';
import { loadMeetEventPage, type MeetEventPage } from './meetEventPage';

/** What failed last; a tap tries again. It stays in sight, wherever on the page the member pressed something. */
export function MeetEventProblem({ page }: { page: MeetEventPage }) {
  const { colors } = useAppTheme();
  const problem = useStore(page.state, (state) => state.problem);
  if (!problem) return null;
  return (
    <PressableScale
      accessibilityRole="button"
      accessibilityHint="Loads the event again"
      onPress={() => void loadMeetEventPage(page)}
      pressScale={0.985}
      style={[styles.problem, { backgroundColor: colors.surfaceMuted }]}
    >
      <Icon name="warning-outline" size={20} color={colors.warning} />
      <Text role="alert" style={[styles.problemText, { color: colors.text }]}>
        {problem}
      </Text>
      <Icon name="refresh" size={18} color={colors.textMuted} />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  problem: {
    marginHorizontal: GUTTER,
    marginBottom: space.sm,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: control.heightCompact,
    paddingVertical: space.md,
    paddingHorizontal: space.lg,
    borderRadius: radius.row,
  },
  problemText: { ...type.label, flex: 1 },
});
