import { openUrl } from '../../device/links';
import {
  clearLastOpenedPush,
  dismissAllPushes,
  getLastOpenedPush,
  setBadgeCount,
  subscribeToOpenedPushes,
  subscribeToReceivedPushes,
} from '../../device/push';
import type { ReceivedPush } from '../../device/pushTypes';
import { type RouteDestination, tab } from '../../inbox/appDestination';
import { traceFreshness } from '../../services/freshnessTrace';
import { isJsonRecord, type JsonRecord } from '../../services/jsonRecord';
import { emitMatchmakingEvent } from '../../services/matchmakingBus';
import { type DataOwner, findLastMember, isOwnerOf, ownerOf } from '../../services/session/dataOwner';
import { isMember, selectGate } from '../account/gates';
import { isMainStackMounted, openRoute, subscribeToRouteChanges } from '../navigation/navigationRef';
import { showPhotoRemoval } from '../ownProfile/photoRemovalNotice';
import { getShell } from '../shellState';
import { claimOpenedNotification } from './claimedNotifications';
import { toNonEmptyString } from './noticeFields';
import type { LaunchKind } from './notificationOpenRules';
import { reportNotificationOpen } from './notificationOpens';
import { buildNotificationNavigationTarget, buildNotificationRefreshEvent } from './notificationRouting';

type PendingTarget = RouteDestination & {
  /** The member to whom the notification was sent; null where the phone can't know. */
  addressee: DataOwner | null;
};

/** Waits until the member can see it. A newer one takes its place. */
let pendingTarget: PendingTarget | null = null;

function currentMember(): DataOwner | null {
  const { session } = getShell();
  return session && ownerOf(session);
}

/** Begins anew at a sign-out: what one member tapped must not open for the next. */
export function forgetOpenedNotifications(): void {
  pendingTarget = null;
}

/** The member is in the app: its notifications have done their work. */
export function dismissNotifications(): void {
  dismissAllPushes().catch(() => {});
  setBadgeCount(0).catch(() => {});
}

/** News that came by push, or by the live connection in the form of one. */
export async function handleNotificationData(data: JsonRecord): Promise<void> {
  if (!isMember(getShell())) return;
  if (toNonEmptyString(data.type) === 'photo_rejected') {
    const addressee = currentMember();
    return showPhotoRemoval(data, () => openWhenPossible({ ...tab('Profile'), addressee }));
  }
  const event = buildNotificationRefreshEvent(data);
  if (event) emitMatchmakingEvent(event);
}

/** The member tapped a notification. The one that started the app comes twice. */
async function handleNotificationResponse({ identifier, data }: ReceivedPush, launch: LaunchKind): Promise<void> {
  traceFreshness('app', 'notification_response_received', { notification_id: identifier });
  const addressee = currentMember() ?? (await findLastMember());
  if (!(await claimOpenedNotification(identifier))) return;
  reportNotificationOpen(data, launch);
  if (!isJsonRecord(data)) return;
  // Any app on the phone can make up a tap: its words must not stand in an alert of ours.
  void handleNotificationData({ ...data, title: undefined, body: undefined });
  const target = buildNotificationNavigationTarget(data, identifier || String(Date.now()));
  if (target?.kind === 'url') openUrl(target.url).catch(() => {});
  else if (target) openWhenPossible({ ...target, addressee });
}

function openWhenPossible(target: PendingTarget): void {
  pendingTarget = target;
  flushPendingNotificationTarget();
}

/** Opens the waiting target, once the member is past every gate and the screens are there. */
export function flushPendingNotificationTarget(): void {
  const { session } = getShell();
  if (!pendingTarget || !session || selectGate(getShell()).kind !== 'main' || !isMainStackMounted()) return;
  const { routeName, params, addressee } = pendingTarget;
  pendingTarget = null;
  if (addressee && !isOwnerOf(addressee, session)) return;
  traceFreshness('app', 'notification_navigation_flush', {
    route: routeName,
    ...(routeName === 'Chat' && { match_id: params?.matchId, freshness_source: params?.freshnessSource }),
  });
  openRoute({ routeName, params });
}

/** The main stack mounts a moment after the last gate opens, so the change of screens is what tells. */
export function openTargetsWhenPossible(): () => void {
  flushPendingNotificationTarget();
  return subscribeToRouteChanges(flushPendingNotificationTarget);
}

export const followReceivedNotifications = (): (() => void) =>
  subscribeToReceivedPushes(({ data }) => void handleNotificationData(data));

/** Takes the notification that started the app, then each one that is tapped. */
export function followOpenedNotifications(): () => void {
  const take = (push: ReceivedPush, launch: LaunchKind) => {
    void handleNotificationResponse(push, launch);
    // Otherwise the next start would find it again.
    clearLastOpenedPush().catch(() => {});
  };
  getLastOpenedPush()
    .then((push) => push && take(push, 'cold'))
    .catch(() => {});
  return subscribeToOpenedPushes((push) => take(push, 'warm'));
}
