import { logToPhone, steering } from './steering';

export const hasBiometricHardware = async (): Promise<boolean> => steering.biometrics.hardware;
export const hasEnrolledBiometrics = async (): Promise<boolean> => steering.biometrics.enrolled;

export async function authenticateMember(prompt: { message: string; cancelLabel: string }): Promise<boolean> {
  logToPhone(`unlock prompt: ${prompt.message}`);
  return steering.biometrics.unlocks;
}
