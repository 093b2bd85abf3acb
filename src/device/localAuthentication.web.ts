import { getAppState } from './appState';
import { behindSystemPage, logToPhone, steering, untilAnswered } from './steering';

/** How much later than the app's return the answer comes: on a phone it passes through another thread. */
const ANSWER_LATE_MS = 50;

/** Settles the open question. */
let answerOpen: ((unlocks: boolean) => void) | null = null;

export const hasBiometricHardware = async (): Promise<boolean> => steering.biometrics.hardware;
export const hasEnrolledBiometrics = async (): Promise<boolean> => steering.biometrics.enrolled;

export async function authenticateMember(prompt: { message: string; cancelLabel: string }): Promise<boolean> {
  logToPhone(`unlock prompt: ${prompt.message}`);
  // Also one that nobody sees: the phone asks no second question before it.
  if (answerOpen || !steering.biometrics.screenLock) return false;
  const isDropped = steering.biometrics.prompt === 'dropped' || getAppState() !== 'active';
  return new Promise((resolve) => {
    const answer = (unlocks: boolean) => {
      if (answerOpen === answer) answerOpen = null;
      resolve(unlocks);
    };
    answerOpen = answer;
    if (!isDropped) void memberAnswers().then(() => answer(steering.biometrics.unlocks));
  });
}

async function memberAnswers(): Promise<void> {
  if (steering.biometrics.prompt === 'overApp') return untilAnswered();
  await behindSystemPage();
  await new Promise((resolve) => setTimeout(resolve, ANSWER_LATE_MS));
}

export async function cancelAuthentication(): Promise<void> {
  answerOpen?.(false);
}
