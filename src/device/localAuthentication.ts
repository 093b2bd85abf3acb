import * as LocalAuthentication from 'expo-local-authentication';

export const hasBiometricHardware = (): Promise<boolean> => LocalAuthentication.hasHardwareAsync();
export const hasEnrolledBiometrics = (): Promise<boolean> => LocalAuthentication.isEnrolledAsync();

/**
 * The phone's own unlock prompt, with its screen lock as the other way in. True when unlocked.
 * Android drops a prompt that is asked for while the app isn't in front: only `cancelAuthentication` settles it then.
 */
export async function authenticateMember(prompt: { message: string; cancelLabel: string }): Promise<boolean> {
  // A phone without a screen lock has nothing to ask for, and answers that it failed.
  const { success } = await LocalAuthentication.authenticateAsync({
    promptMessage: prompt.message,
    cancelLabel: prompt.cancelLabel,
    disableDeviceFallback: false,
  });
  return success;
}

/** Closes an open prompt, which counts as refused. */
export const cancelAuthentication = (): Promise<void> => LocalAuthentication.cancelAuthenticate();
