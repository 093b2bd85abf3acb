import { getAccountStatus } from '../../services/api/accountApi';
import { type AppBootstrap, fetchAppBootstrap } from '../../services/api/appBootstrap';
import { restoreProfileStatusBundleSnapshot } from '../../services/api/statusBundle';
import type { UserProfile } from '../../services/profileRecords';
import { SessionInvalidatedError } from '../../services/session/accountErrors';
import { getAccountLock } from '../../services/session/accountLock';
import { sessionAccountKey } from '../../services/session/authScope';
import { isOwnerOf, readDataHolding, saveDataOwner } from '../../services/session/dataOwner';
import type { AuthSession } from '../../services/session/session';
import { getSession, getSessionRaw, isDeviceOnline } from '../../services/session/sessionStore';
import { refreshSessionOnAppStart } from '../../services/session/tokenRefresh';
import { getUserProfile } from '../../services/userProfileStore';
import { handleAccountStatusChanged, noteAccountStatusChecked } from '../account/accountStatusCheck';
import { askForUnlock, untilUnlocked } from '../account/appLock';
import { getBiometricLockEnabled } from '../account/biometricUnlock';
import { isOnboarded } from '../account/gates';
import { moveMemberData } from '../account/memberData';
import { endSession, finishSignOut, whenSignedOut } from '../account/signOut';
import { dropAbandonedOnboardingMarker, noteOnboardingStarted } from '../ownProfile/onboardingMarker';
import { captureProfileScope } from '../ownProfile/profileCommit';
import { onRefreshProfile } from '../ownProfile/profileRefresh';
import { buildLockedAccountStatus } from '../ownProfile/profileRules';
import { askAboutProfile, commitAnswer } from '../ownProfile/profileWrites';
import { mergeServerProfile } from '../ownProfile/serverProfileMerge';
import { getShell, setShell } from '../shellState';
import { OvertakenError, type Step, stepsWhile } from '../steps';
import {
  type EnteringMember,
  enter,
  foldAccountReply,
  type HeardMember,
  hearProfile,
  keepDailyQuiz,
  prepareFirstScreen,
  schedulePostBootstrapSideEffects,
  seedMember,
  withDailyQuiz,
} from './enteringMember';
import { whenMediaUrlsMoved } from './mediaUrlMigration';
import { resolveSavedDataEntry, type SavedStart } from './savedDataEntry';

/** Opens the app: with the member who is signed in on this phone, or with the signed-out screens. Never rejects. */
export async function bootstrap(): Promise<void> {
  const { authGeneration } = getShell();
  // A sign-out, or a fresh start after a crash, takes over from here.
  const step = stepsWhile(() => getShell().authGeneration === authGeneration);
  try {
    await step(Promise.all([whenSignedOut(), whenMediaUrlsMoved()]));
    await start(step);
  } catch (error) {
    if (error instanceof OvertakenError) return;
    // Of a dead session the shell's sign-out tells the member.
    if (!(error instanceof SessionInvalidatedError)) console.warn('[bootstrap] failed:', error);
  }
  setShell({ booting: false });
}

async function start(step: Step): Promise<void> {
  // Asked at once, waited for only where the answer counts.
  const network = isDeviceOnline();
  const [biometricLockEnabled, usable, { owner, isLeaving }] = await step(
    Promise.all([getBiometricLockEnabled(), getSession(), readDataHolding()]),
  );
  setShell({ biometricLockEnabled });
  const session = usable ?? ((await step(network)) ? null : await step(getSessionRaw()));
  if (isLeaving || (session && owner && !isOwnerOf(owner, session))) return finishSignOut();
  if (!session) return;
  // The address that names the account changed, and the app was closed before its data had moved.
  if (owner && owner.accountKey !== sessionAccountKey(session)) await step(moveMemberData(owner.accountKey, session));
  // An earlier version kept no note.
  if (!owner) saveDataOwner(session).catch(() => {});
  setShell({ launchOwnerKey: sessionAccountKey(session) });

  const saved = await step(resolveSavedDataEntry(session));
  if (biometricLockEnabled) await unlock(step);
  if (saved) await enterFromSavedData(session, saved, step);
  else await enterWithService(session, await step(network), step);
}

async function unlock(step: Step): Promise<void> {
  if (await step(askForUnlock())) return;
  setShell({ appLocked: true, booting: false });
  await step(untilUnlocked());
  setShell({ booting: true });
}

async function enterFromSavedData(session: AuthSession, saved: SavedStart, step: Step): Promise<void> {
  restoreProfileStatusBundleSnapshot(saved.statusBundle, session);
  const entering = unheard(seedMember(session, saved.profile));
  await step(prepareFirstScreen(entering));
  enterUnheard(entering, step);
}

/** Opens the app from what the phone knows, while the service is being asked. */
function enterUnheard(entering: HeardMember, step: Step): void {
  // Begun just before the first screen, whose own reads then wait for this one reply.
  const reply = fetchAppBootstrap();
  setShell({ savedDataEntryFinishing: true });
  enter(entering);
  void finishSavedDataEntry(reply, sessionAccountKey(entering.member.session), step);
}

/** The member is in already; what fails here, the ordinary refreshes bring later. */
async function finishSavedDataEntry(reply: Promise<AppBootstrap>, accountKey: string, step: Step): Promise<void> {
  const scope = captureProfileScope();
  const question = scope && askAboutProfile(scope);
  try {
    const { auth, daily_quiz, profile } = await step(reply);
    const stored = await step(getSessionRaw());
    if (sessionAccountKey(stored) === accountKey) {
      if (stored?.refreshToken !== getShell().session?.refreshToken) setShell({ session: stored });
      if (daily_quiz) keepDailyQuiz(accountKey, daily_quiz);
      noteAccountStatusChecked();
      if (auth.status === 'active') {
        schedulePostBootstrapSideEffects(accountKey);
        // The wizard may have been finished on another phone. Past it, every start refreshes the profile.
        if (question && profile && !isOnboarded(getShell())) {
          await step(commitAnswer(question, (known) => mergeServerProfile(known, profile)));
        }
      } else handleAccountStatusChanged(auth);
    }
  } catch (error) {
    if (error instanceof OvertakenError) return;
    // Nothing else would tell while the wizard is open.
    if (!isOnboarded(getShell())) onRefreshProfile().catch(() => {});
  }
  setShell({ savedDataEntryFinishing: false });
}

/** Ends the start for a failure that no other request can mend. */
function passOnFinal(error: unknown): void {
  if (error instanceof OvertakenError || error instanceof SessionInvalidatedError) throw error;
}

/** The start-up reply, or as much of it as can be had; null when the service says nothing. */
async function askService(step: Step): Promise<AppBootstrap | null> {
  try {
    return await step(fetchAppBootstrap());
  } catch (error) {
    passOnFinal(error);
    console.warn('[bootstrap] app bootstrap failed, falling back:', error);
  }
  try {
    return { auth: await step(getAccountStatus()) };
  } catch (error) {
    passOnFinal(error);
    const lock = getAccountLock();
    if (lock) return { auth: buildLockedAccountStatus(lock) };
    console.warn('[bootstrap] account status check failed:', error);
    return null;
  }
}

const unheard = (member: EnteringMember): HeardMember => ({ member, service: null });

/** Null when there is nothing to open the app with: the service is out of reach, and the phone has no profile. */
async function hearService(seeded: EnteringMember, hasProfile: boolean, step: Step): Promise<HeardMember | null> {
  const reply = await askService(step);
  if (!reply) return hasProfile ? unheard(seeded) : null;
  const folded = foldAccountReply(seeded, reply.auth);
  const known = reply.daily_quiz ? withDailyQuiz(folded, reply.daily_quiz) : folded;
  if (known.lockStatus) return unheard(known);
  try {
    return await hearProfile(known, reply, step);
  } catch (error) {
    passOnFinal(error);
    console.warn('[bootstrap] profile sync failed:', error);
    return hasProfile ? unheard(known) : null;
  }
}

/** Null for a session that is no more, and for a member of whom neither the service nor the phone knows anything. */
async function hearMember(stored: UserProfile | null, step: Step): Promise<HeardMember | null> {
  const session = await step(refreshSessionOnAppStart());
  return session && hearService(seedMember(session, stored), stored !== null, step);
}

const SERVICE_WAIT_MS = 4_000;

/** Gives up on a service that takes its time: what it says later no longer counts here. */
async function hearInTime(stored: UserProfile, step: Step): Promise<HeardMember | null | 'late'> {
  let isLate = false;
  const inTime = stepsWhile(() => !isLate);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise<'late'>((resolve) => {
    timer = setTimeout(() => {
      isLate = true;
      resolve('late');
    }, SERVICE_WAIT_MS);
  });
  return Promise.race([hearMember(stored, (work) => inTime(step(work))), timeUp]).finally(() => clearTimeout(timer));
}

async function enterWithService(given: AuthSession, isOnline: boolean, step: Step): Promise<void> {
  const stored = await step(getUserProfile(sessionAccountKey(given)));
  // Without a profile on the phone there is nothing to show, so the service is asked even when the network looks dead.
  if (!stored) return open(await hearMember(null, step), step);
  const known = unheard(seedMember(given, stored));
  const heard = isOnline ? await step(hearInTime(stored, step)) : known;
  return heard === 'late' ? open(known, step, enterUnheard) : open(heard, step);
}

async function open(
  entering: HeardMember | null,
  step: Step,
  show: (entering: HeardMember, step: Step) => void = enter,
): Promise<void> {
  if (!entering) {
    await step(endSession());
    return;
  }
  await step(noteOnboarding(entering.member.profile).catch(() => {}));
  await step(prepareFirstScreen(entering));
  show(entering, step);
}

async function noteOnboarding(profile: UserProfile): Promise<void> {
  if (profile.hasCompletedOnboarding) return;
  await noteOnboardingStarted();
  await dropAbandonedOnboardingMarker(profile);
}
