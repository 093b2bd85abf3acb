import { PROFILE_VISIBILITY_FLAGS } from '../../answers/answerVisibility';
import { tellWaitingReads } from '../../chat/conversation/conversationReads';
import { tellWaitingDeletions } from '../../chat/conversation/messageDeletion';
import { countUnsentMessages, sendLastMessages } from '../../chat/outbox/outboxFlush';
import { showAlert } from '../../device/alert';
import { hasUnsentPhotoChanges } from '../../media/photoQueueNews';
import { countUnsentMeetMessages } from '../../meets/groupChat/unsentMeetMessages';
import { hasQueuedDraft } from '../../onboarding/draft/onboardingDraftQueue';
import { sendWaitingRatingWords } from '../../prompts/ratingWords';
import { settleWithin } from '../../services/requests/settleWithin';
import { getCurrentAuthSessionScope, isAuthSessionScopeCurrent } from '../../services/session/authScope';
import { sendWaitingAnswers } from '../duties/waitingAnswers';
import { sendLastChanges } from '../ownProfile/completedProfileSync';
import { getShell, setShell, shellAccountKey } from '../shellState';
import { signOut } from './signOut';

const LIMIT_MS = 5_000;

const CHANGES = 'profile changes';

async function hasUnsentChanges(): Promise<boolean> {
  const { unsent = [], hasCompletedOnboarding } = getShell().latestProfile ?? {};
  // In the wizard a switch goes with the draft, and stays marked only to be told once more with the finished profile.
  const areSwitchesSent = !hasCompletedOnboarding && !(await hasQueuedDraft(shellAccountKey()));
  const isSent = (field: string) => areSwitchesSent && PROFILE_VISIBILITY_FLAGS.some((flag) => flag === field);
  return !unsent.every(isSent) || hasUnsentPhotoChanges();
}

/** What a sign-out would take along, in words. What nobody can count may be there. */
async function findUnsent(): Promise<string[]> {
  const scope = getCurrentAuthSessionScope();
  const counts = await Promise.all([countUnsentMessages(), countUnsentMeetMessages()].map((one) => one.catch(() => 1)));
  const changes = (await hasUnsentChanges()) ? [CHANGES] : [];
  // After a lapse, of which the shell hears last, everything is still on the phone, but counts as nobody's.
  const hasLapsed = !getShell().signedIn || !scope || !isAuthSessionScopeCurrent(scope);
  return hasLapsed || counts.some(Boolean) ? [...changes, 'messages'] : changes;
}

/** The member's own wish to leave. A sign-out takes everything along, so what they changed or wrote last is sent first. */
export async function logOut(): Promise<void> {
  if (getShell().sendingLastChanges) return;
  setShell({ sendingLastChanges: true });
  // Before any call to the service, which may find that the session has lapsed.
  let unsent = await findUnsent();
  // What the member deleted, read or answered is so on this phone alone, which forgets it.
  const quietNews = [tellWaitingDeletions(), tellWaitingReads(), sendWaitingAnswers(), sendWaitingRatingWords()];
  const telling = settleWithin(Promise.all(quietNews), LIMIT_MS);
  if (unsent.length > 0) {
    const changes = unsent.includes(CHANGES) ? sendLastChanges() : null;
    await settleWithin(Promise.all([changes, sendLastMessages()]), LIMIT_MS);
    unsent = await findUnsent();
  }
  await telling;
  setShell({ sendingLastChanges: false });
  const { signedIn, signingOut } = getShell();
  if (signingOut) return;
  // Also where the session has lapsed meanwhile, which leaves everything on the phone.
  if (unsent.length === 0) return signOut();
  if (!signedIn) return;
  showAlert({
    title: unsent.includes(CHANGES) ? 'Changes not saved' : 'Messages not sent',
    message: `Your latest ${unsent.join(' and ')} haven't been sent yet. If you log out now, they will be lost.`,
    buttons: [
      { text: 'Stay logged in', style: 'cancel' },
      { text: 'Log out', style: 'destructive', onPress: () => void signOut() },
    ],
  });
}
