import { sendWaitingFreeTimes } from '../../onboarding/wizard/freeTimes';
import { sendWaitingMatchmakerAnswer } from '../../services/api/matchmakerApi';

/** Tells what was answered in the wizard while the service couldn't hear it. Never rejects. */
export async function sendWaitingAnswers(): Promise<void> {
  await Promise.all([sendWaitingMatchmakerAnswer(), sendWaitingFreeTimes()]);
}
