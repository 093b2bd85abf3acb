import { coverAlerts, dropAlerts, showAlert } from '../../device/alert';
import { subscribeToAppState } from '../../device/appState';
import type { AppStateName } from '../../device/appStateTypes';
import { getSteadyTime } from '../../device/steadyClock';
import { getShell, setShell, shellState } from '../shellState';
import {
  getBiometricLockEnabled,
  getBiometricUnlockAvailability,
  requestBiometricUnlock,
  setBiometricLockEnabled,
} from './biometricUnlock';
import { signOut } from './signOut';

const APP_RELOCK_AFTER_BACKGROUND_MS = 5 * 60 * 1000;

interface Absence {
  lockEnabled: boolean;
  signedIn: boolean;
  backgroundedAt: number | null;
  now: number;
}

/** True as well when the time went back, as it can where the phone's steady clock is missing. */
export const shouldRelockAfterBackground = ({ lockEnabled, signedIn, backgroundedAt, now }: Absence): boolean =>
  lockEnabled &&
  signedIn &&
  backgroundedAt !== null &&
  (now < backgroundedAt || now - backgroundedAt > APP_RELOCK_AFTER_BACKGROUND_MS);

/** The time at which the member left, by a clock that nobody can set: else whoever changes the time opens the lock. */
let backgroundedAt: number | null = null;

/** Asks for the member's fingerprint, face or screen lock. A failure counts as a refusal. */
export async function askForUnlock(): Promise<boolean> {
  setShell({ unlockBusy: true });
  const isUnlocked = await requestBiometricUnlock().catch(() => false);
  // The phone's own question may have covered the app. An absence counts from its answer on.
  if (backgroundedAt !== null) backgroundedAt = getSteadyTime();
  setShell({ unlockBusy: false });
  return isUnlocked;
}

/** The lock screen's "Unlock". Without an unlock it stays. */
export async function unlockApp(): Promise<void> {
  if (!getShell().unlockBusy && (await askForUnlock())) setShell({ appLocked: false });
}

/** The lock screen's "Log out". */
export function logOutFromLock(): Promise<void> {
  const isMemberBehindIt = getShell().signedIn;
  const leaving = signOut();
  // Until the sign-out ends, the lock keeps hiding the member's app.
  setShell(isMemberBehindIt ? { unlockBusy: true } : { appLocked: false });
  return leaving;
}

/** Resolves when the lock is open, or when a sign-out or a fresh start makes it meaningless. */
export function untilUnlocked(): Promise<void> {
  const { authGeneration } = getShell();
  return new Promise((resolve) => {
    const stop = shellState.subscribe((state) => {
      if (state.appLocked && state.authGeneration === authGeneration) return;
      stop();
      resolve();
    });
  });
}

/** No alert shows over the lock, nor afterwards to somebody else. */
function followAlerts(): () => void {
  coverAlerts(getShell().appLocked);
  return shellState.subscribe(({ signedIn, appLocked }, before) => {
    if (before.signedIn && !signedIn) dropAlerts();
    if (appLocked !== before.appLocked) coverAlerts(appLocked);
  });
}

/** Locks the app when the member comes back after a while, at once: whoever holds the phone must not see it first. */
function followAbsences(): () => void {
  backgroundedAt = null;
  return subscribeToAppState((appState: AppStateName) => {
    const { biometricLockEnabled: lockEnabled, signedIn, appLocked, unlockBusy } = getShell();
    if (appState === 'background') backgroundedAt ??= getSteadyTime();
    if (appState !== 'active') return;
    const absence = { lockEnabled, signedIn, backgroundedAt, now: getSteadyTime() };
    backgroundedAt = null;
    if (appLocked || unlockBusy || !shouldRelockAfterBackground(absence)) return;
    setShell({ appLocked: true });
    void unlockApp();
  });
}

export function followAppLock(): () => void {
  const stopAlerts = followAlerts();
  const stopAbsences = followAbsences();
  return () => {
    stopAlerts();
    stopAbsences();
  };
}

/** The switch in the privacy settings. */
export async function onBiometricLockChange(enabled: boolean): Promise<void> {
  if (getShell().biometricLockSaving) return;
  setShell({ biometricLockSaving: true });
  try {
    const isOn = enabled && (await canTurnOn());
    await setBiometricLockEnabled(isOn);
    setShell({ biometricLockEnabled: isOn });
  } catch {
    showAlert({ title: 'Biometric unlock', message: 'Could not update biometric unlock right now.' });
    const stored = await getBiometricLockEnabled().catch(() => getShell().biometricLockEnabled);
    setShell({ biometricLockEnabled: stored });
  }
  setShell({ biometricLockSaving: false });
}

async function canTurnOn(): Promise<boolean> {
  const availability = await getBiometricUnlockAvailability();
  if (availability.available) return requestBiometricUnlock();
  showAlert({
    title: 'Biometric unlock unavailable',
    message:
      availability.reason === 'not_enrolled'
        ? "Set up fingerprint or face unlock in your phone's settings first."
        : 'This device does not support biometric unlock.',
  });
  return false;
}
