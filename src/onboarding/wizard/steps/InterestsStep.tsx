/*
 * Lets the member pick interests as chips and stores the whole new list in the wizard's answers at
 * each change.
 */
import { StyleSheet, View } from 'react-native';
import { PROFILE_MAX_INTERESTS, PROFILE_MIN_INTERESTS } from '../../../answers/profileCompletion';
import { withLegacyOptions } from '../../../answers/profileOptions';
import { StepTitle } from '../../../answers/StepTitle';
import { useProfileOptions } from '../../../answers/useProfileOptions';
import { ChipSelect } from '../../../ui/ChipSelect';
import { space } from '../../../ui/tokens';
import { answer } from '../wizard';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

/**
 * The upper limit is handed to ChipSelect, while the lower one appears in the subtitle alone:
 * nothing in this step holds back a list that is too short.
 */
export function InterestsStep({ wizard }: StepProps) {
  const interests = useAnswer(wizard, 'interests');
  // Offered and chosen interests are merged for the chips, so the chips depend on the answers as
  // well as on the options.
  const options = useProfileOptions();
  return (
    <View style={styles.step}>
      <StepTitle
        title="Add your interests"
        subtitle={`Choose ${PROFILE_MIN_INTERESTS} to ${PROFILE_MAX_INTERESTS} to help us find your people.`}
      />
      <ChipSelect
        options={withLegacyOptions(options.interests, interests)}
        value={interests}
        maximum={PROFILE_MAX_INTERESTS}
        onChange={(next) => answer(wizard, { interests: next })}
      />
    </View>
  );
}

const styles = StyleSheet.create({ step: { gap: space.sm } });
