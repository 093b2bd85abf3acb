/*
 * Plays the push service in a browser: permissions, incoming pushes and taps come from `steering`,
 * and what the phone would show is only logged. Channels and the last opened push live in this
 * module's memory, so a reload of the page forgets them.
 */
import type { Permission } from './permission';
import type { PushChannel, PushChannelSettings, ReceivedPush } from './pushTypes';
import { getPermission, logToPhone, requestPermission, steering, subscribeToPhone } from './steering';

const channels = new Map<string, PushChannel>();
/**
 * Starts with the push that launched the app, if there was one. Each later tap replaces it, and it
 * stays readable until `clearLastOpenedPush`, however often it is read.
 */
let lastOpened: ReceivedPush | null = steering.launchPush;
subscribeToPhone('pushOpened', (push) => {
  lastOpened = push;
});

export const getPushPermission = (): Promise<Permission> => getPermission('push');
export const requestPushPermission = (): Promise<Permission> => requestPermission('push');

export async function getPushToken(_projectId: string): Promise<string> {
  if (steering.failures.pushToken) throw new Error('The push service gave no address.');
  return 'PushToken[browser]';
}

export const getPushChannels = async (): Promise<PushChannel[]> => [...channels.values()];

export async function setPushChannel(id: string, _settings: PushChannelSettings): Promise<void> {
  // A known id keeps its entry, so setting a channel twice lists it once. The settings aren't
  // kept, since `getPushChannels` reports none of them.
  if (!channels.has(id)) channels.set(id, { id, importance: 'other' });
}

export function presentPushesInFront(): void {}

export const subscribeToReceivedPushes = (listener: (push: ReceivedPush) => void): (() => void) =>
  subscribeToPhone('pushReceived', listener);

export const subscribeToOpenedPushes = (listener: (push: ReceivedPush) => void): (() => void) =>
  subscribeToPhone('pushOpened', listener);

export const getLastOpenedPush = async (): Promise<ReceivedPush | null> => lastOpened;

export async function clearLastOpenedPush(): Promise<void> {
  lastOpened = null;
}

export async function dismissAllPushes(): Promise<void> {
  logToPhone('pushes dismissed');
}

export async function setBadgeCount(count: number): Promise<void> {
  logToPhone(`badge ${count}`);
}
