import { getAppState, subscribeToAppState } from '../../device/appState';
import { keyValueStore } from '../../device/keyValueStore';
import {
  authenticateMember,
  cancelAuthentication,
  hasBiometricHardware,
  hasEnrolledBiometrics,
} from '../../device/localAuthentication';
import { pause } from '../../services/pause';

/** Belongs to the phone, not to an account: it outlives a sign-out. */
const FLAG_KEY = 'livoza_biometric_lock_enabled';

export type BiometricUnlockAvailability =
  { available: true } | { available: false; reason: 'no_hardware' | 'not_enrolled' };

export const getBiometricLockEnabled = async (): Promise<boolean> => (await keyValueStore.getItem(FLAG_KEY)) === '1';

export const setBiometricLockEnabled = (enabled: boolean): Promise<void> =>
  keyValueStore.setItem(FLAG_KEY, enabled ? '1' : '0');

export async function getBiometricUnlockAvailability(): Promise<BiometricUnlockAvailability> {
  if (!(await hasBiometricHardware())) return { available: false, reason: 'no_hardware' };
  return (await hasEnrolledBiometrics()) ? { available: true } : { available: false, reason: 'not_enrolled' };
}

const PROMPT = { message: 'Unlock Livoza', cancelLabel: 'Use passcode' };

/** A screen lock on a page of its own tells its answer only when the app is in front again. */
const ANSWER_WAIT_MS = 1_000;
/** The phone shows no new prompt while the old one still closes. */
const PROMPT_CLOSING_MS = 500;

function untilInFront(): Promise<void> {
  if (getAppState() === 'active') return Promise.resolve();
  return new Promise((resolve) => {
    const stop = subscribeToAppState((state) => {
      if (state !== 'active') return;
      stop();
      resolve();
    });
  });
}

/** Calls the listener when the member is back in the app and has stayed for a moment. Gives the stop function. */
function onceBackInFront(listener: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = subscribeToAppState((state) => {
    clearTimeout(timer);
    if (state === 'active') timer = setTimeout(listener, ANSWER_WAIT_MS);
  });
  return () => {
    stop();
    clearTimeout(timer);
  };
}

/**
 * Without usable biometrics the phone asks for its screen lock instead. A prompt that the phone dropped because the
 * member was just leaving is never answered: it is closed when they are back, and another one takes its place.
 */
export async function requestBiometricUnlock(): Promise<boolean> {
  for (;;) {
    await untilInFront();
    let isDropped = false;
    const stop = onceBackInFront(() => {
      isDropped = true;
      cancelAuthentication().catch(() => {});
    });
    const isUnlocked = await authenticateMember(PROMPT).finally(stop);
    if (isUnlocked || !isDropped) return isUnlocked;
    await pause(PROMPT_CLOSING_MS);
  }
}
