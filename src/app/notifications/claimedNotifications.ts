import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import { claimNotificationResponse } from './notificationRouting';

const KEY = 'livoza_claimed_notifications_v1';

/** Belongs to the phone, not to an account: the tap of one member must not come back for the next either. */
const claimed = new Set<string>();
let reading: Promise<void> | null = null;

async function readClaims(): Promise<void> {
  const stored = parseJson(await keyValueStore.getItem(KEY).catch(() => null));
  for (const identifier of Array.isArray(stored) ? stored : []) claimNotificationResponse(claimed, identifier);
}

/**
 * True the first time. The phone hands over the tap that once started the app again whenever the app's code starts
 * anew, hours later too, so the claims are kept.
 */
export async function claimOpenedNotification(identifier: string): Promise<boolean> {
  reading ??= readClaims();
  await reading;
  if (!claimNotificationResponse(claimed, identifier)) return false;
  keyValueStore.setItem(KEY, JSON.stringify([...claimed])).catch(() => {});
  return true;
}
