import * as Notifications from 'expo-notifications';
import { type Permission, toPermission } from './permission';
import type { PushChannel, PushChannelSettings, PushData, ReceivedPush } from './pushTypes';

export const getPushPermission = async (): Promise<Permission> =>
  toPermission(await Notifications.getPermissionsAsync());
export const requestPushPermission = async (): Promise<Permission> =>
  toPermission(await Notifications.requestPermissionsAsync());

/** The address at which the push service reaches this phone. */
export async function getPushToken(projectId: string): Promise<string> {
  return (await Notifications.getExpoPushTokenAsync({ projectId })).data;
}

export async function getPushChannels(): Promise<PushChannel[]> {
  const channels = await Notifications.getNotificationChannelsAsync();
  return channels.map(({ id, importance }) => ({
    id,
    importance: importance === Notifications.AndroidImportance.NONE ? 'none' : 'other',
  }));
}

/** Creates the channel with the highest importance, or updates its texts. */
export async function setPushChannel(id: string, settings: PushChannelSettings): Promise<void> {
  await Notifications.setNotificationChannelAsync(id, {
    ...settings,
    vibrationPattern: [...settings.vibrationPattern],
    importance: Notifications.AndroidImportance.MAX,
  });
}

/** A push that arrives while the app is in front shows as it would otherwise. */
export function presentPushesInFront(): void {
  Notifications.setNotificationHandler({
    handleNotification: async () => ({
      shouldShowBanner: true,
      shouldShowList: true,
      shouldPlaySound: true,
      shouldSetBadge: true,
    }),
  });
}

export function subscribeToReceivedPushes(listener: (push: ReceivedPush) => void): () => void {
  const subscription = Notifications.addNotificationReceivedListener((notification) =>
    listener(toReceivedPush(notification)),
  );
  return () => subscription.remove();
}

/** Whether the notification itself was tapped, and not a button that the system adds to it. */
const isTap = ({ actionIdentifier }: Notifications.NotificationResponse): boolean =>
  actionIdentifier === Notifications.DEFAULT_ACTION_IDENTIFIER;

/** Pushes that the member tapped. */
export function subscribeToOpenedPushes(listener: (push: ReceivedPush) => void): () => void {
  const subscription = Notifications.addNotificationResponseReceivedListener((response) => {
    if (isTap(response)) listener(toReceivedPush(response.notification));
  });
  return () => subscription.remove();
}

/** The tapped push that started the app, until it is cleared. */
export async function getLastOpenedPush(): Promise<ReceivedPush | null> {
  const response = Notifications.getLastNotificationResponse();
  return response && isTap(response) ? toReceivedPush(response.notification) : null;
}

export async function clearLastOpenedPush(): Promise<void> {
  Notifications.clearLastNotificationResponse();
}

export const dismissAllPushes = (): Promise<void> => Notifications.dismissAllNotificationsAsync();

export const setBadgeCount = async (count: number): Promise<void> => {
  await Notifications.setBadgeCountAsync(count);
};

function toReceivedPush({ request, date }: Notifications.Notification): ReceivedPush {
  return {
    // The phone names a push by its tag, which the next one of its kind has as well, and may give none at all.
    identifier: [request.identifier, date].filter(Boolean).join(':'),
    data: (request.content.data ?? {}) as PushData,
  };
}
