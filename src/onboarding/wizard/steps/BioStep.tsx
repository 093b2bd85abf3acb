/*
 * Edits the bio as a controlled field: the text comes from the wizard's answers and each change is
 * written straight back, so the step holds no draft that could be lost on leaving it.
 */
import { StyleSheet, View } from 'react-native';
import { StepTitle } from '../../../answers/StepTitle';
import { TextArea } from '../../../ui/TextArea';
import { space } from '../../../ui/tokens';
import { answer } from '../wizard';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

export function BioStep({ wizard }: StepProps) {
  const bio = useAnswer(wizard, 'bio');
  return (
    <View style={styles.step}>
      <StepTitle title="Share a short bio" subtitle="Add a sentence or two to stand out." />
      <TextArea
        label="Your bio"
        placeholder="Tell people about you"
        value={bio}
        onChangeText={(text) => answer(wizard, { bio: text })}
      />
    </View>
  );
}

const styles = StyleSheet.create({ step: { gap: space.md } });
