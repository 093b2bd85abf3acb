/*
 * Lets the member choose several dating preferences from the profile options, with the wizard's
 * answer as the only copy of the choice.
 */
import { View } from 'react-native';
import { chooseDatingPrefs } from '../../../answers/datingPrefs';
import { withLegacyOptions } from '../../../answers/profileOptions';
import { StepTitle } from '../../../answers/StepTitle';
import { useProfileOptions } from '../../../answers/useProfileOptions';
import { ListSelect } from '../../../ui/ListSelect';
import { answer } from '../wizard';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

export function DatingPrefsStep({ wizard }: StepProps) {
  const datingPrefs = useAnswer(wizard, 'datingPrefs');
  const options = useProfileOptions();
  // Both helpers also need the current answer: withLegacyOptions to build the list for it, and
  // chooseDatingPrefs to compare the choice before and after a press.
  return (
    <View>
      <StepTitle title="Who do you want to date?" subtitle="Choose one or more." />
      <ListSelect
        multi
        options={withLegacyOptions(options.datingPrefs, datingPrefs).map((label) => ({ label }))}
        value={datingPrefs}
        onChange={(next) => answer(wizard, { datingPrefs: chooseDatingPrefs(datingPrefs, next) })}
      />
    </View>
  );
}
