/*
 * Asks for a gender as a list and writes the choice straight into the wizard's answers, which it
 * reads back as the selected value, so the step keeps no copy of its own.
 */
import { View } from 'react-native';
import { StepTitle } from '../../../answers/StepTitle';
import { useProfileOptions } from '../../../answers/useProfileOptions';
import { ListSelect } from '../../../ui/ListSelect';
import { GENDER_LABELS, onboardingGenders } from '../genderOptions';
import { answer } from '../wizard';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

export function GenderStep({ wizard }: StepProps) {
  const gender = useAnswer(wizard, 'gender');
  // The gender already answered goes into onboardingGenders beside the offered ones, so the rows
  // depend on both.
  const options = useProfileOptions();
  return (
    <View>
      <StepTitle title="What's your gender?" subtitle="This helps us personalize discovery." />
      <ListSelect
        options={onboardingGenders(options.gender, gender).map((value) => ({ label: GENDER_LABELS[value], value }))}
        value={gender}
        onChange={(choice) => answer(wizard, { gender: choice })}
      />
    </View>
  );
}
