/*
 * Connects an open wizard to what happens around it: its own state, the launch, the photos, the
 * questions and the app going away or coming back. Opening marks the wizard as open, subscribes,
 * and then treats the current step as just entered; closing reports once more and undoes the
 * subscriptions.
 */
import { subscribeToAppState } from '../../device/appState';
import { onLeavingApp } from '../../device/leavingApp';
import { holdTaps } from '../../ui/tapGuard';
import { reportNow, type Wizard } from './wizard';
import { followLaunch } from './wizardLaunch';
import { locateQuietly } from './wizardLocation';
import { followPhotos, loadServerPhotos } from './wizardPhotos';
import { followQuestions } from './wizardQuestions';
import { stepAt } from './wizardSteps';
import { leaveSkippedStep } from './wizardWalk';

/** Starts everything that the wizard follows; the returned function ends it. */
export function openWizard(wizard: Wizard): () => void {
  const { state, shell } = wizard;
  wizard.memory.isOpen = true;
  holdTaps();
  shell.onStepChange(state.getState().step);
  const enter = () => {
    if (stepAt(state.getState().step) === 'location') void locateQuietly(wizard);
  };
  const stops = [
    state.subscribe((now, before) => {
      // Runs on each state change and not just on a new step, since an answer or a reply can make
      // the current step one to skip.
      leaveSkippedStep(wizard);
      if (now.step === before.step) return;
      enter();
      if (stepAt(now.step) === 'photos') void loadServerPhotos(wizard);
    }),
    followLaunch(wizard),
    followPhotos(wizard),
    followQuestions(wizard),
    onLeavingApp(() => reportNow(wizard)),
    // The member may come from the phone's settings.
    subscribeToAppState((appState) => appState === 'active' && enter()),
  ];
  // The subscription hears only later changes, so the step that the wizard opens on is handled by
  // hand.
  enter();
  leaveSkippedStep(wizard);
  return () => {
    // Reports while the wizard still counts as open, before the mark and the subscriptions go.
    reportNow(wizard);
    wizard.memory.isOpen = false;
    for (const stop of stops) stop();
  };
}
