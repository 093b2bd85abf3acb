/*
 * Takes the update state from the shared `steering` object: a download fetches nothing and gives
 * the same flag as the check, and a reload is logged before the page goes.
 */
import type { RunningUpdate } from './appUpdatesTypes';
import { logToPhone, steering, subscribeToPhone } from './steering';

export const runningUpdate: RunningUpdate = steering.update;

export const isUpdateAvailable = async (): Promise<boolean> => steering.update.available;

export const downloadUpdate = async (): Promise<boolean> => steering.update.available;

export async function reloadApp(): Promise<void> {
  logToPhone('reload');
  window.location.reload();
}

export const subscribeToPendingUpdate = (listener: () => void): (() => void) =>
  subscribeToPhone('updatePending', listener);
