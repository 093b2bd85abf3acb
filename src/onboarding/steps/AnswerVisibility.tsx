/*
 * Ties one visibility flag of the wizard's answers to a toggle; a flag that was never set counts
 * as visible, just an explicit false hides.
 */
import type { ProfileVisibilityFlag } from '../../profile/answerVisibility';
import { VisibilityToggle } from '../VisibilityToggle';
import { toggleVisibility, type Wizard } from '../wizard';
import { useAnswer } from './useAnswer';

/** Whether others see the step's answer. */
export function AnswerVisibility({ wizard, flag }: { wizard: Wizard; flag: ProfileVisibilityFlag }) {
  const isVisible = useAnswer(wizard, flag) !== false;
  return <VisibilityToggle visible={isVisible} onToggle={() => toggleVisibility(wizard, flag)} />;
}
