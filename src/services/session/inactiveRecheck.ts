import { isRecent } from '../../device/isRecent';
import { requestStatusRecheck } from './accountHandlers';
import { getAccountLockClearCount } from './accountLock';
import { sessionAccountKey } from './authScope';
import type { AuthSession } from './session';
import { refreshSessionShared } from './tokenRefresh';

const MEMO_MS = 60_000;

let latest: { accountKey: string; lockClearCount: number; startedAt: number; done: Promise<void> } | null = null;

/** Answers "user inactive" with new tokens and a look at the account's status, once a minute for all calls together. */
export function recheckInactiveAccount(session: AuthSession): Promise<void> {
  const accountKey = sessionAccountKey(session);
  const lockClearCount = getAccountLockClearCount();
  const counts =
    latest?.accountKey === accountKey &&
    latest.lockClearCount === lockClearCount &&
    isRecent(latest.startedAt, MEMO_MS);
  if (latest && counts) return latest.done;
  const done = refreshSessionShared(session).then((refreshed) => {
    if (refreshed) requestStatusRecheck();
  });
  latest = { accountKey, lockClearCount, startedAt: Date.now(), done };
  return done;
}
