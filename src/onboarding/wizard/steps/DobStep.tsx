/*
 * Connects the shared birthday step to the wizard's birthday answer.
 */
import { BirthdayStep } from '../../../answers/BirthdayStep';
import { birthdayAge } from '../../../answers/birthdayRules';
import { answer } from '../wizard';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

export function DobStep({ wizard }: StepProps) {
  // While no birthday is set, the age is passed as 0 and birthdayAge isn't called.
  const birthday = useAnswer(wizard, 'birthday');
  return (
    <BirthdayStep
      dob={birthday}
      dobAge={birthday ? birthdayAge(birthday) : 0}
      onChange={(changed) => answer(wizard, { birthday: changed })}
    />
  );
}
