import * as LocalAuthentication from 'expo-local-authentication';

export const hasBiometricHardware = (): Promise<boolean> => LocalAuthentication.hasHardwareAsync();
export const hasEnrolledBiometrics = (): Promise<boolean> => LocalAuthentication.isEnrolledAsync();

/** The phone's own unlock prompt, with its screen lock as the other way in. True when unlocked. */
export async function authenticateMember(prompt: { message: string; cancelLabel: string }): Promise<boolean> {
  const { success } = await LocalAuthentication.authenticateAsync({
    promptMessage: prompt.message,
    cancelLabel: prompt.cancelLabel,
    disableDeviceFallback: false,
  });
  return success;
}
