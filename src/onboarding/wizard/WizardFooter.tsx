/*
 * Shows the two buttons under a wizard step and swaps them for another pair while a prompt is
 * being written. Labels, looks and disabled states are derived from the wizard's store, plus the
 * song store for the song step. Presses are handed to the wizard's functions, except at the two
 * ends: Back on the name step saves and then exits, and the main button on the review step
 * launches the profile.
 */
import { Keyboard, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { hasOwnSong, mySongStore } from '../../song/mySong';
import { Button } from '../../ui/Button';
import { GUTTER, space } from '../../ui/tokens';
import { useRoom } from '../../ui/useRoom';
import { isLaunching, saveStep, type Wizard, type WizardState } from './wizard';
import { completionOf, launchProfile } from './wizardLaunch';
import { isStepAnswered, isTooEarly, pressBack, pressContinue } from './wizardMoves';
import { closePrompt, isWritingPrompt, savePrompt, writtenPrompt } from './wizardPrompts';
import { stepAt } from './wizardSteps';

interface WizardFooterProps {
  wizard: Wizard;
  onExit?: () => void;
  /** Finish was pressed while something is missing. */
  onIncomplete: () => void;
}

/**
 * Free times may be left empty, so with none chosen the button reads "Skip", and from the first
 * chosen time on "Continue".
 */
function primaryLabel({ step, chosenTimes }: WizardState): string {
  if (stepAt(step) === 'review') return 'Finish';
  return stepAt(step) === 'freeTimes' && chosenTimes.length === 0 ? 'Skip' : 'Continue';
}

/** The step has a button of its own that is worth pressing first. */
function hasOffer({ step, answers, notificationsOn }: WizardState): boolean {
  // Both must hold: a known location or a permission that is no longer unknown ends the offer, and
  // the main button becomes primary again.
  if (stepAt(step) === 'location') return answers.location === null && answers.locationPermission === 'unknown';
  return stepAt(step) === 'matchmaker' || (stepAt(step) === 'notifications' && !notificationsOn);
}

/** The way back and the way on, where the thumb is. */
export function WizardFooter(props: WizardFooterProps) {
  // The pairs are separate components, so the step buttons and their store subscriptions are
  // unmounted while a prompt is written.
  const isWriting = useStore(props.wizard.state, isWritingPrompt);
  return isWriting ? <PromptButtons wizard={props.wizard} /> : <StepButtons {...props} />;
}

/** The buttons while a prompt is written: nothing else can be pressed by mistake. */
function PromptButtons({ wizard }: { wizard: Wizard }) {
  const isShort = useRoom() !== 'full';
  // Spaces alone count as empty: "  " trims to "" and keeps Save disabled.
  const isEmpty = useStore(wizard.state, ({ writing }) => !writtenPrompt(writing).trim());
  return (
    <View style={styles.footer}>
      <Button
        label="Back"
        accessibilityLabel="Back to prompts"
        compact={isShort}
        variant="ghost"
        onPress={() => closePrompt(wizard)}
        style={styles.back}
      />
      <Button
        label="Save prompt"
        compact={isShort}
        disabled={isEmpty}
        onPress={() => savePrompt(wizard)}
        style={styles.next}
      />
    </View>
  );
}

function StepButtons({ wizard, onExit, onIncomplete }: WizardFooterProps) {
  const step = useStore(wizard.state, (state) => stepAt(state.step));
  const label = useStore(wizard.state, primaryLabel);
  const isAnswered = useStore(wizard.state, isStepAnswered);
  // Only the review step can be unready, and that merely dims the button. It stays pressable on
  // purpose of the flow below: pressing Finish is what leads to onIncomplete.
  const isReady = useStore(
    wizard.state,
    (state) => stepAt(state.step) !== 'review' || completionOf(state).isReviewReady,
  );
  // Covers both a launch and a Continue that is still waiting, and shows the spinner. Back looks
  // at the launch alone, so the member can still go back while Continue waits.
  const isBusy = useStore(wizard.state, (state) => isLaunching(state) || state.isWaiting);
  const isLaunchBusy = useStore(wizard.state, isLaunching);
  const hasSong = useStore(mySongStore, hasOwnSong);
  // The song lives in a store of its own, which hasOffer can't see, so its case is added here. An
  // offer turns the main button secondary, leaving the emphasis to the step's own button.
  const isOffering = useStore(wizard.state, hasOffer) || (step === 'song' && !hasSong);
  const isShort = useRoom() !== 'full';
  const isFirst = step === 'name';

  // A falsy result from launchProfile means that no launch began, and the parent is told so that
  // it can react.
  const goOn = () => {
    if (step !== 'review') return void pressContinue(wizard);
    Keyboard.dismiss();
    if (!launchProfile(wizard)) onIncomplete();
  };
  // The exit waits until the save has settled, and a failed save is swallowed, so it can't keep
  // the member from logging out.
  const goBack = async () => {
    if (!isFirst) return pressBack(wizard);
    // A double tap on Back must not end at the door.
    if (isTooEarly(wizard)) return;
    // What was written on this step has not been on its way yet.
    await saveStep(wizard, 'name', 'back').catch(() => {});
    onExit?.();
  };
  return (
    <View style={styles.footer}>
      <Button
        label={isFirst ? 'Log out' : 'Back'}
        variant="ghost"
        compact={isShort}
        disabled={isFirst ? !onExit : isLaunchBusy}
        onPress={() => void goBack()}
        style={styles.back}
      />
      <Button
        label={label}
        compact={isShort}
        variant={isOffering ? 'secondary' : 'primary'}
        loading={isBusy}
        disabled={!isAnswered}
        onPress={goOn}
        style={[styles.next, !isReady && styles.unready]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  footer: { flexDirection: 'row', gap: space.sm, paddingHorizontal: GUTTER, paddingTop: space.md },
  back: { paddingHorizontal: space.lg },
  next: { flex: 1 },
  unready: { opacity: 0.45 },
});
