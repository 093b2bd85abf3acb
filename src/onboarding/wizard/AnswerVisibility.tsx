/*
 * Shows a visibility toggle under the steps that have a flag, and nothing under the others. The
 * step and the answers in the wizard's state decide the flag; the toggle reads and changes that
 * flag in the same state.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import type { ProfileVisibilityFlag } from '../../answers/answerVisibility';
import { GUTTER } from '../../ui/tokens';
import { useKeyboardVisible } from '../../ui/useKeyboardVisible';
import { VisibilityToggle } from './VisibilityToggle';
import { toggleVisibility, type Wizard, type WizardState } from './wizard';
import { hasSchool } from './wizardAnswers';
import { stepAt, type WizardStep } from './wizardSteps';

/** Steps whose answer the member may keep from others. */
const FLAGS: Partial<Record<WizardStep, ProfileVisibilityFlag>> = {
  relationshipType: 'showRelationshipType',
  ethnicity: 'showEthnicity',
  children: 'showChildren',
  familyPlans: 'showFamilyPlans',
  religion: 'showReligion',
  drinking: 'showDrinking',
  school: 'showUniversity',
};

/**
 * The school step gets its flag once a school is answered: before that there is nothing to hide.
 */
const flagOf = ({ step, answers }: WizardState): ProfileVisibilityFlag | undefined =>
  stepAt(step) === 'school' && !hasSchool(answers) ? undefined : FLAGS[stepAt(step)];

/** Stands below the answers, however many there are: nobody has to look for it. */
export function AnswerVisibility({ wizard }: { wizard: Wizard }) {
  const flag = useStore(wizard.state, flagOf);
  // A flag that was never set counts as visible. Without a flag the value doesn't matter, since
  // nothing is drawn then.
  const isVisible = useStore(wizard.state, ({ answers }) => !flag || answers[flag] !== false);
  const isTyping = useKeyboardVisible();
  // Leaves the room above the keyboard to the field that is written in.
  if (!flag || isTyping) return null;
  return (
    <View style={styles.row}>
      <VisibilityToggle visible={isVisible} onToggle={() => toggleVisibility(wizard, flag)} />
    </View>
  );
}

const styles = StyleSheet.create({ row: { paddingHorizontal: GUTTER } });
