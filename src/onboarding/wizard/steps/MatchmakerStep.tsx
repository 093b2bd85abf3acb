/*
 * Puts the matchmaker question with a yes and a no button, each sending its answer through
 * answerMatchmaker. The store tells whether the question is still loading, is to be skipped or can
 * be shown, and which answer was given before. One shared runner covers both buttons, so the two
 * answers can't be sent side by side.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import {
  MATCHMAKER_NO_LABEL,
  MATCHMAKER_PROMPT_BODY,
  MATCHMAKER_PROMPT_TITLE,
  MATCHMAKER_YES_LABEL,
} from '../../../answers/matchmakerQuestion';
import { StepTitle } from '../../../answers/StepTitle';
import { Button } from '../../../ui/Button';
import { space } from '../../../ui/tokens';
import { useOneAtATime } from '../../../ui/useOneAtATime';
import { StepEmblem } from '../StepEmblem';
import { StepLoading } from '../StepLoading';
import { answerMatchmaker } from '../wizardQuestions';
import type { StepProps } from './stepProps';

export function MatchmakerStep({ wizard }: StepProps) {
  const matchmaker = useStore(wizard.state, (state) => state.matchmaker);
  // Compared with true and false by identity, so a choice not yet made puts the checkmark on
  // neither button.
  const choice = useStore(wizard.state, (state) => state.matchmakerChoice);
  // The key names the button whose answer is under way: that one shows the spinner and the other
  // is disabled.
  const { running, run } = useOneAtATime<'yes' | 'no'>();
  // These early returns must stay below the hooks, because React needs the same hooks in the same
  // order at each render, and matchmaker can change between renders.
  if (matchmaker === 'loading') return <StepLoading />;
  if (matchmaker === 'skip') return null;
  return (
    <View style={styles.step}>
      <StepEmblem icon="heart-outline" />
      <StepTitle title={MATCHMAKER_PROMPT_TITLE} subtitle={MATCHMAKER_PROMPT_BODY} />
      <Button
        label={MATCHMAKER_YES_LABEL}
        icon={choice === true ? 'checkmark' : undefined}
        loading={running === 'yes'}
        disabled={running === 'no'}
        onPress={() => run('yes', () => answerMatchmaker(wizard, true))}
      />
      <Button
        variant="secondary"
        label={MATCHMAKER_NO_LABEL}
        icon={choice === false ? 'checkmark' : undefined}
        loading={running === 'no'}
        disabled={running === 'yes'}
        onPress={() => run('no', () => answerMatchmaker(wizard, false))}
      />
    </View>
  );
}

const styles = StyleSheet.create({ step: { gap: space.md } });
