/*
 * Tells under the interests step how many are chosen out of the most allowed, and draws nothing on
 * other steps.
 */
import { StyleSheet } from 'react-native';
import { useStore } from 'zustand';
import { PROFILE_MAX_INTERESTS } from '../../answers/profileCompletion';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, space, type } from '../../ui/tokens';
import type { Wizard } from './wizard';
import { stepAt } from './wizardSteps';

/** Stands below the list, which is too long to keep it in sight. */
export function InterestCount({ wizard }: { wizard: Wizard }) {
  const { colors } = useAppTheme();
  // Selects a boolean and not the step itself, so moving between two other steps doesn't redraw
  // this line.
  const isShown = useStore(wizard.state, ({ step }) => stepAt(step) === 'interests');
  // Read before the early return below, because hooks must run in the same order at every render.
  const count = useStore(wizard.state, ({ answers }) => answers.interests.length);
  if (!isShown) return null;
  return (
    <Text role="status" style={[styles.line, { color: colors.accent }]}>
      {`${count} of ${PROFILE_MAX_INTERESTS} chosen`}
    </Text>
  );
}

const styles = StyleSheet.create({
  line: { ...type.labelStrong, paddingHorizontal: GUTTER, paddingTop: space.sm, textAlign: 'center' },
});
