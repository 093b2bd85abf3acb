import { keyValueStore } from '../device/keyValueStore';
import { authenticateMember, hasBiometricHardware, hasEnrolledBiometrics } from '../device/localAuthentication';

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

/** Without usable biometrics the phone asks for its screen lock instead. */
export const requestBiometricUnlock = (): Promise<boolean> =>
  authenticateMember({ message: 'Unlock Livoza', cancelLabel: 'Use passcode' });
