/** A signed-in member for tests. */
import type { UserProfile } from '../services/profileRecords';
import { type HeldCall, type HeldService, makeSession } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { saveUserProfile } from '../services/userProfileStore';
import { resetCompletedProfileSync } from './ownProfile/completedProfileSync';
import { resetProfileRefresh } from './ownProfile/profileRefresh';
import { getShell, restartShell, setShell, showProfile } from './shellState';

export async function signInMember(profile: UserProfile): Promise<void> {
  await clearSession();
  localStorage.clear();
  resetCompletedProfileSync();
  resetProfileRefresh();
  const session = makeSession(profile.accountKey);
  await saveSession(session);
  // Puts the whole state back to its initial values, so it has to come before setShell. It also
  // raises authGeneration, which overtakes work still running from before.
  restartShell();
  setShell({ booting: false, signedIn: true, session });
  showProfile(profile);
  // showProfile changed only the shell; this writes the stored copy, which a later start would
  // read.
  await saveUserProfile(profile.accountKey, profile);
}

/** What a sign-out does before its first wait. */
export const beginSignOut = (): void => setShell({ signingOut: true, authGeneration: getShell().authGeneration + 1 });

const READ = 'GET /profiles/me';
const SAVE = 'PUT /profiles/me';

/** The next save, once the phone has heard that no other phone has changed anything. */
export async function nextSave(service: HeldService): Promise<HeldCall> {
  let asked = await service.waiting();
  // A waiting read is answered with 404, and the list is asked for again, because the save may
  // follow only then: [READ] becomes [SAVE] and the loop ends. When both wait at once, the read
  // stays unanswered.
  while (asked.includes(READ) && !asked.includes(SAVE)) {
    await (await service.next(READ)).answer(404, { detail: 'Profile not found' });
    asked = await service.waiting();
  }
  return service.next(SAVE);
}
