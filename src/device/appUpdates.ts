import * as Updates from 'expo-updates';
import { UPDATE_CHANNEL } from '../config';
import type { RunningUpdate } from './appUpdatesTypes';

export const runningUpdate: RunningUpdate = {
  enabled: Updates.isEnabled,
  // The library knows no channel where updates are off.
  channel: Updates.channel || UPDATE_CHANNEL || null,
  runtimeVersion: Updates.runtimeVersion,
  updateId: Updates.updateId,
  createdAt: Updates.createdAt,
  builtIn: Updates.isEmbeddedLaunch,
};

/** The way back to the code that was built into the app counts as an update, too. */
export async function isUpdateAvailable(): Promise<boolean> {
  const { isAvailable, isRollBackToEmbedded } = await Updates.checkForUpdateAsync();
  return isAvailable || isRollBackToEmbedded;
}

/** True when a reload starts other code than what runs now. */
export async function downloadUpdate(): Promise<boolean> {
  const { isNew, isRollBackToEmbedded } = await Updates.fetchUpdateAsync();
  return isNew || isRollBackToEmbedded;
}

/** Starts the app again, in the newest downloaded code. */
export const reloadApp = (): Promise<void> => Updates.reloadAsync();

/** Calls the listener when a downloaded update waits for a reload, at once if one does already. */
export function subscribeToPendingUpdate(listener: () => void): () => void {
  if (Updates.latestContext.isUpdatePending) listener();
  const subscription = Updates.addUpdatesStateChangeListener(({ context }) => {
    if (context.isUpdatePending) listener();
  });
  return () => subscription.remove();
}
