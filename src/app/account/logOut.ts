import { tellWaitingReads } from '../../chat/conversation/conversationReads';
import { tellWaitingDeletions } from '../../chat/conversation/messageDeletion';
import { countUnsentMessages, sendLastMessages } from '../../chat/outbox/outboxFlush';
import { showAlert } from '../../device/alert';
import { hasUnsentProfilePhotos } from '../../media/photoQueueNews';
import { countUnsentMeetMessages } from '../../meets/groupChat/unsentMeetMessages';
import { sendWaitingRatingWords } from '../../prompts/ratingWords';
import { settleWithin } from '../../services/requests/settleWithin';
import { sendWaitingAnswers } from '../duties/waitingAnswers';
import { sendLastChanges } from '../ownProfile/completedProfileSync';
import { getShell, setShell } from '../shellState';
import { signOut } from './signOut';

const LIMIT_MS = 5_000;

const hasUnsentChanges = (): boolean => Boolean(getShell().latestProfile?.unsent?.length) || hasUnsentProfilePhotos();

/** What a sign-out would take along, in words. */
async function findUnsent(): Promise<string[]> {
  const counts = await Promise.all([countUnsentMessages(), countUnsentMeetMessages()].map((one) => one.catch(() => 0)));
  return [...(hasUnsentChanges() ? ['profile changes'] : []), ...(counts.some(Boolean) ? ['messages'] : [])];
}

/** The member's own wish to leave. A sign-out takes everything along, so what they changed or wrote last is sent first. */
export async function logOut(): Promise<void> {
  if (getShell().sendingLastChanges) return;
  setShell({ sendingLastChanges: true });
  // What the member deleted, read or answered is so on this phone alone, which forgets it.
  const quietNews = [tellWaitingDeletions(), tellWaitingReads(), sendWaitingAnswers(), sendWaitingRatingWords()];
  const telling = settleWithin(Promise.all(quietNews), LIMIT_MS);
  let unsent = await findUnsent();
  if (unsent.length > 0) {
    const changes = hasUnsentChanges() ? sendLastChanges() : null;
    await settleWithin(Promise.all([changes, sendLastMessages()]), LIMIT_MS);
    unsent = await findUnsent();
  }
  await telling;
  setShell({ sendingLastChanges: false });
  const { signedIn, signingOut } = getShell();
  if (!signedIn || signingOut) return;
  if (unsent.length === 0) return signOut();
  showAlert({
    title: hasUnsentChanges() ? 'Changes not saved' : 'Messages not sent',
    message: `Your latest ${unsent.join(' and ')} haven't been sent yet. If you log out now, they will be lost.`,
    buttons: [
      { text: 'Stay logged in', style: 'cancel' },
      { text: 'Log out', style: 'destructive', onPress: () => void signOut() },
    ],
  });
}
