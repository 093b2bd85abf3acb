import { showAlert } from '../../device/alert';
import { hasUnsentProfilePhotos } from '../../media/photoQueue';
import { settleWithin } from '../../services/settleWithin';
import { sendLastChanges } from '../ownProfile/completedProfileSync';
import { getShell, setShell } from '../shellState';
import { signOut } from './signOut';

const LIMIT_MS = 5_000;

const hasUnsentChanges = (): boolean => Boolean(getShell().latestProfile?.unsent?.length) || hasUnsentProfilePhotos();

/** The member's own wish to leave. A sign-out takes everything along, so what they changed last is told before it. */
export async function logOut(): Promise<void> {
  if (getShell().sendingLastChanges) return;
  if (hasUnsentChanges()) {
    setShell({ sendingLastChanges: true });
    await settleWithin(sendLastChanges(), LIMIT_MS);
    setShell({ sendingLastChanges: false });
  }
  const { signedIn, signingOut } = getShell();
  if (!signedIn || signingOut) return;
  if (!hasUnsentChanges()) return signOut();
  showAlert({
    title: 'Changes not saved',
    message: "Your latest profile changes haven't been sent yet. If you log out now, they will be lost.",
    buttons: [
      { text: 'Stay logged in', style: 'cancel' },
      { text: 'Log out', style: 'destructive', onPress: () => void signOut() },
    ],
  });
}
