import { isRecent } from '../../device/isRecent';
import { getAccountStatus } from '../../services/api/accountApi';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import type { AccountLockKind } from '../../services/session/accountErrors';
import type { AccountStatus } from '../../services/session/accountStatus';
import type { ProfileAccountScope } from '../../services/session/authScope';
import { refreshLocation } from '../duties/locationRefresh';
import { setupPushNotifications } from '../notifications/pushSetup';
import { captureProfileScope, isProfileScopeCurrent } from '../ownProfile/profileCommit';
import { onRefreshProfile } from '../ownProfile/profileRefresh';
import { buildLockedAccountStatus } from '../ownProfile/profileRules';
import { getShell, setShell } from '../shellState';
import { isUsable } from './gates';

const MIN_GAP_MS = 120_000;

let running: { scope: ProfileAccountScope; isWantedAgain: boolean } | null = null;
let checkedAt = 0;

/** Another reply brought the status. */
export const noteAccountStatusChecked = (): void => {
  checkedAt = Date.now();
};

/** Blocks the app for an account that can't be used, and frees it when it can again. */
export function handleAccountStatusChanged(status: AccountStatus): void {
  const isActive = status.status === 'active';
  // The duties see to the rest: a blocked account has no badges and no live connection.
  setShell({ accountStatus: isActive ? null : status });
  if (!isActive) return;
  const { session } = getShell();
  onRefreshProfile().catch(() => {});
  getProfileStatusBundle(true).catch(() => {});
  if (session?.accessToken) void refreshLocation({ force: true });
  void setupPushNotifications(session?.email);
}

/** A refused call met a lock before the service was asked for the status. */
export function showAccountLock(kind: AccountLockKind): void {
  const { signingOut, accountStatus } = getShell();
  if (signingOut) return;
  const known = accountStatus && accountStatus.status !== 'active' ? accountStatus : buildLockedAccountStatus(kind);
  setShell({ accountStatus: { ...known, local_lock: true } });
}

/** Asks the service for the account's status. Never rejects; who asks during a check has another one follow. */
export async function recheckAccountStatus({ force = false }: { force?: boolean } = {}): Promise<void> {
  const scope = captureProfileScope();
  if (!scope || !isUsable(getShell())) return;
  if (running && isProfileScopeCurrent(running.scope)) {
    running.isWantedAgain = true;
    return;
  }
  if (!force && isRecent(checkedAt, MIN_GAP_MS)) return;
  const own = { scope, isWantedAgain: false };
  running = own;
  const status = await getAccountStatus().catch(() => null);
  if (running === own) running = null;
  if (!isProfileScopeCurrent(scope)) return;
  if (status) {
    noteAccountStatusChecked();
    if (status.status !== 'active') handleAccountStatusChanged(status);
  }
  if (own.isWantedAgain) await recheckAccountStatus({ force: true });
}
