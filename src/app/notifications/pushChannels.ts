import { getPushChannels, setPushChannel } from '../../device/push';
import type { PushChannel } from '../../device/pushTypes';

/** What the service has to know before it sends to the channels below. */
export const ANDROID_CHANNELS_VERSION = 1;

const VIBRATION_PATTERN = [0, 250, 250, 250];

const GENERAL_CHANNEL = { id: 'default', name: 'General', description: 'Other notifications from Livoza.' };

const KIND_CHANNELS = [
  {
    id: 'messages',
    name: 'Messages',
    description: 'New messages and reactions from your matches, and reach-outs.',
  },
  { id: 'matches', name: 'New matches', description: 'When you and someone like each other.' },
  { id: 'likes', name: 'Likes', description: 'When someone likes your profile.' },
  {
    id: 'account',
    name: 'Account and payments',
    description: 'Payments, removed photos and replies from Livoza Support.',
  },
  {
    id: 'reminders',
    name: 'Reminders and offers',
    description: 'Daily picks, chats waiting for you, news and offers.',
  },
];

/** A member who switched the one old channel off wants no notifications: new channels would bring them back. */
export const shouldCreateKindChannels = (existing: readonly PushChannel[]): boolean =>
  existing.some(({ id }) => KIND_CHANNELS.some((kind) => kind.id === id)) ||
  !existing.some(({ id, importance }) => id === GENERAL_CHANNEL.id && importance === 'none');

const putChannel = ({ id, name, description }: typeof GENERAL_CHANNEL): Promise<void> =>
  setPushChannel(id, { name, description, vibrationPattern: VIBRATION_PATTERN });

/** Creates the channels, or updates their texts. Null: the service has to send everything to the general one. */
export async function setUpAndroidNotificationChannels(): Promise<number | null> {
  const existing = await getPushChannels().catch(() => null);
  await putChannel(GENERAL_CHANNEL);
  if (!existing || !shouldCreateKindChannels(existing)) return null;
  for (const channel of KIND_CHANNELS) await putChannel(channel);
  return ANDROID_CHANNELS_VERSION;
}
