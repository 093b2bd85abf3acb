import { PUSH_PROJECT_ID } from '../../config';
import { keyValueStore } from '../../device/keyValueStore';
import type { Permission } from '../../device/permission';
import { getPushToken } from '../../device/push';
import { registerPushToken } from '../../services/api/accountApi';
import { ensurePushPermission, type PushPromptOptions } from '../../services/pushPermission';
import { getShell } from '../shellState';
import { setUpAndroidNotificationChannels } from './pushChannels';

const TOKEN_KEY = 'livoza_last_push_token';
const REPEAT_AFTER_MS = 600_000;

interface Registration {
  token: string;
  account: string | null;
  channelsVersion: number | null;
}

interface Memory {
  token: string | null;
  registered: (Registration & { at: number }) | null;
  running: Promise<void> | null;
}

const newMemory = (): Memory => ({ token: null, registered: null, running: null });

/** What is known of the signed-in account's registration. */
let memory = newMemory();
/** What belongs to the phone and outlives a sign-out. */
let lastStatus: Permission['status'] | null = null;
let channelsVersion: number | null = null;

/** The address that the service may still hold for this phone. */
export const readLastPushToken = async (): Promise<string | null> =>
  memory.token ?? (await keyValueStore.getItem(TOKEN_KEY).catch(() => null));

/** Begins anew when a session ends, after the service was told of the last token: the next one has to name the phone. */
export function forgetPushRegistration(): void {
  memory = newMemory();
}

/** A registration that came after the sign-out's removal would go on sending to a phone that left the account. */
const isOver = (own: Memory): boolean => own !== memory || getShell().signingOut;

function register(own: Memory, registration: Registration): Promise<void> {
  const { token, channelsVersion } = registration;
  const running = registerPushToken(token, channelsVersion)
    .then(() => {
      own.registered = { ...registration, at: Date.now() };
    })
    .finally(() => {
      if (own.running === running) own.running = null;
    });
  own.running = running;
  return running;
}

function isRegistered({ registered }: Memory, { token, account, channelsVersion }: Registration): boolean {
  return (
    registered?.token === token &&
    registered.account === account &&
    registered.channelsVersion === channelsVersion &&
    Date.now() - registered.at < REPEAT_AFTER_MS
  );
}

/** Lets the service reach this phone. Never rejects; what fails is tried again by the next call. */
export async function setupPushNotifications(
  account: string | null = null,
  { allowPrompt }: PushPromptOptions = {},
): Promise<void> {
  const own = memory;
  try {
    const { status } = await ensurePushPermission({ allowPrompt });
    const isNews = status !== lastStatus;
    lastStatus = status;
    if (status !== 'granted') {
      if (isNews) console.warn('[push] permission not granted:', status);
      return;
    }
    channelsVersion = await setUpAndroidNotificationChannels().catch((error: unknown) => {
      console.warn('[push] channel setup failed:', error);
      return null;
    });
    const token = await getPushToken(PUSH_PROJECT_ID);
    if (isOver(own)) return;
    own.token = token;
    keyValueStore.setItem(TOKEN_KEY, token).catch(() => {});
    const registration = { token, account, channelsVersion };
    if (isRegistered(own, registration)) return;
    await (own.running ?? register(own, registration));
  } catch (error) {
    console.warn('[push] setup failed:', error);
  }
}

/** Names the phone to the service again, which forgets it when a session gets new tokens. Never rejects. */
export async function reregisterPushTokenAfterReissue(account: string | null): Promise<void> {
  const own = memory;
  own.registered = null;
  const token = await readLastPushToken();
  if (!token) return;
  await own.running?.catch(() => {});
  if (isOver(own)) return;
  await register(own, { token, account, channelsVersion }).catch((error: unknown) => {
    console.warn('[push] re-registration after password change failed:', error);
  });
}
