import { getAppState } from '../../device/appState';
import { secureStore } from '../../device/secureStore';
import { isJsonRecord, parseJsonRecord } from '../jsonRecord';
import { fetchApiAttempt } from '../requests/apiAttempt';
import { isUnclear } from '../requests/apiErrors';
import { getCurrentAuthSessionScope, sessionAccountKey } from './authScope';
import { shouldRefreshAccessToken } from './jwt';
import type { AuthSession } from './session';
import { exchangeRefreshToken, isRefreshTokenInUse } from './tokenRefresh';

/**
 * A sign-out that the service has to hear of. It is told with the tokens of the member who left, whoever is signed in by
 * then, and waits in the secure store for an answer.
 */
interface ServerLogout {
  accountKey: string;
  accessToken: string;
  refreshToken: string;
  deviceId: string;
  pushToken: string | null;
  /** When the member left; it also tells one sign-out from another. */
  leftAt: number;
}

const PLACES = ['livoza_server_logout_1', 'livoza_server_logout_2', 'livoza_server_logout_3'];
/** How long a sign-out waits to be told: after that the service has ended the session itself. */
const KEEP_MS = 30 * 24 * 60 * 60 * 1000;

const underWay = new Map<number, Promise<void>>();

/** Must be called before the session is deleted. Resolves when the phone has noted it; the service is told meanwhile. */
export async function logoutOnServer(session: AuthSession, pushToken: string | null): Promise<void> {
  const { accessToken, refreshToken, deviceId } = session;
  const accountKey = sessionAccountKey(session);
  const logout = { accountKey, accessToken, refreshToken, deviceId, pushToken, leftAt: Date.now() };
  const place = findPlace().then((free) => keep(free, logout));
  void tellOnce(logout, place);
  await place;
}

/** Tells the service of every sign-out that it has not answered. Never rejects. */
export async function sendWaitingLogouts(): Promise<void> {
  const waiting = await Promise.all(PLACES.map(readPlace));
  await Promise.all(PLACES.map((place, index) => waiting[index] && tellOnce(waiting[index], Promise.resolve(place))));
}

/** What takes the phone's push address back must not overtake the next member's registration. */
export const whenLogoutsTold = async (): Promise<void> => {
  await Promise.all(underWay.values());
};

async function readPlace(place: string): Promise<ServerLogout | null> {
  const stored = parseJsonRecord((await secureStore.getItem(place).catch(() => null)) ?? '');
  const isWaiting = typeof stored?.leftAt === 'number' && Date.now() - stored.leftAt < KEEP_MS;
  return isWaiting ? (stored as unknown as ServerLogout) : null;
}

/** A free one, else that of the oldest. */
async function findPlace(): Promise<string> {
  const times = (await Promise.all(PLACES.map(readPlace))).map((logout) => logout?.leftAt ?? 0);
  return PLACES[times.indexOf(Math.min(...times))] ?? '';
}

async function keep(place: string, logout: ServerLogout): Promise<string> {
  await secureStore
    .keepItems([[place, JSON.stringify(logout)]])
    .catch((error: unknown) => console.warn('[auth] a sign-out is told to the service only now', error));
  return place;
}

function tellOnce(logout: ServerLogout, place: Promise<string>): Promise<void> {
  const running = underWay.get(logout.leftAt);
  if (running) return running;
  const telling = tell(logout, async (renewed) => {
    await keep(await place, renewed);
  })
    .catch(() => false)
    .then(async (isHeard) => {
      const kept = await place;
      if (isHeard && (await readPlace(kept))?.leftAt === logout.leftAt) await secureStore.deleteItem(kept);
    })
    .catch(() => {})
    .finally(() => underWay.delete(logout.leftAt));
  underWay.set(logout.leftAt, telling);
  return telling;
}

/** True when nothing is left to tell. */
async function tell(logout: ServerLogout, keepRenewed: (renewed: ServerLogout) => Promise<void>): Promise<boolean> {
  const isSpent = isRefreshTokenInUse(logout.refreshToken) || shouldRefreshAccessToken(logout.accessToken);
  if (!isSpent) {
    const status = await sendLogout(logout);
    if (status !== 401) return isAnswer(status);
  }
  const renewed = await renew(logout);
  if (!renewed) return true;
  await keepRenewed(renewed);
  return isAnswer(await sendLogout(renewed));
}

const isAnswer = (status: number): boolean => !isUnclear(status) && status !== 429;

/** Null when the service knows the session no more. */
const renew = (logout: ServerLogout): Promise<ServerLogout | null> =>
  exchangeRefreshToken(logout, async (response) => {
    if (!response.ok && isAnswer(response.status)) return null;
    const reply: unknown = response.ok && (await response.json());
    const { access_token: accessToken, refresh_token: refreshToken } = isJsonRecord(reply) ? reply : {};
    if (typeof accessToken !== 'string' || typeof refreshToken !== 'string') throw new Error('No new tokens came.');
    return { ...logout, accessToken, refreshToken };
  });

async function sendLogout(logout: ServerLogout): Promise<number> {
  const { accountKey, accessToken, refreshToken, deviceId, pushToken } = logout;
  const headers = {
    Authorization: `Bearer ${accessToken}`,
    'X-Client-State': getAppState(),
    'Content-Type': 'application/json',
  };
  const post = (path: string, body: object): Promise<Response> =>
    fetchApiAttempt(path, { method: 'POST', headers, body: JSON.stringify(body) }, null);

  // A member who is back has this phone and its push address in the new session.
  const isBack = getCurrentAuthSessionScope()?.accountKey === accountKey;
  if (isBack) return (await post('/auth/logout', { refresh_token: refreshToken })).status;
  const [{ status }] = await Promise.all([
    post('/auth/logout', { refresh_token: refreshToken, push_token: pushToken ?? undefined, device_id: deviceId }),
    pushToken && post('/auth/push-token/remove', { push_token: pushToken, device_platform: 'android' }).catch(() => {}),
  ]);
  return status;
}
