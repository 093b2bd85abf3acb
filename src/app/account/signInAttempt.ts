import { clearAccountLock } from '../../services/session/accountLock';
import { sessionAccountKey } from '../../services/session/authScope';
import type { AuthSession } from '../../services/session/session';
import { getSessionRaw } from '../../services/session/sessionStore';
import { getShell, setShell } from '../shellState';
import { OvertakenError, type Step, stepsWhile } from '../steps';
import { whenSignedOut } from './signOut';

/** Null while another attempt runs. */
export function beginSignInAttempt(): number | null {
  const { signInAttempt, authGeneration } = getShell();
  if (signInAttempt !== null) return null;
  const attempt = authGeneration + 1;
  setShell({ authGeneration: attempt, signInAttempt: attempt });
  return attempt;
}

export function isSignInAttemptCurrent(attempt: number): boolean {
  const { signInAttempt, authGeneration, signingOut } = getShell();
  return signInAttempt === attempt && authGeneration === attempt && !signingOut;
}

export function endSignInAttempt(attempt: number): void {
  if (getShell().signInAttempt === attempt) setShell({ signInAttempt: null });
}

/** Asks the stored session as well, which may have changed hands before the shell hears of it. */
export async function isSignInAttemptStillCurrent(attempt: number, accountKey: string): Promise<boolean> {
  if (!isSignInAttemptCurrent(attempt) || !accountKey) return false;
  const stored = await getSessionRaw().catch(() => null);
  return isSignInAttemptCurrent(attempt) && sessionAccountKey(stored) === accountKey;
}

/** Takes the steps that follow once the session is stored. */
export const stepsForAccount = (attempt: number, session: AuthSession): Step =>
  stepsWhile(() => isSignInAttemptStillCurrent(attempt, sessionAccountKey(session)));

/** Runs one attempt at a time. One that a sign-out overtakes ends quietly. */
export async function inSignInAttempt(work: (attempt: number, step: Step) => Promise<void>): Promise<void> {
  const attempt = beginSignInAttempt();
  if (attempt === null) throw new Error('Another sign-in is already in progress.');
  try {
    await whenSignedOut();
    if (getShell().signInAttempt !== attempt) return;
    setShell({ signingOut: false });
    clearAccountLock();
    await work(
      attempt,
      stepsWhile(() => isSignInAttemptCurrent(attempt)),
    );
  } catch (error) {
    if (!(error instanceof OvertakenError)) throw error;
  } finally {
    endSignInAttempt(attempt);
  }
}
