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

export const isUpdateAvailable = async (): Promise<boolean> => (await Updates.checkForUpdateAsync()).isAvailable;

/** True when it brought code that isn't running yet. */
export const downloadUpdate = async (): Promise<boolean> => (await Updates.fetchUpdateAsync()).isNew;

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
