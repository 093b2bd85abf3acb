import type { AppFacts } from './appFactsTypes';
import { steering } from './steering';

export const appFacts: AppFacts = steering.app;

export const getSystemDeviceId = async (): Promise<string | null> => steering.systemDeviceId;

export async function getInstallReferrer(): Promise<string> {
  if (steering.installReferrer === null) throw new Error('The app did not come from a store.');
  return steering.installReferrer;
}
