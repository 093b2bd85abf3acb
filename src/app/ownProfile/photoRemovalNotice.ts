import { showAlert } from '../../device/alert';
import { getAppState } from '../../device/appState';
import { clearProfileStatusBundleSnapshot } from '../../services/api/statusBundle';
import type { JsonRecord } from '../../services/jsonRecord';
import { toNonEmptyString } from '../notifications/noticeFields';
import { claimNotificationResponse } from '../notifications/notificationRouting';
import { captureProfileScope, isProfileScopeCurrent } from './profileCommit';
import { onRefreshProfile } from './profileRefresh';

/** The same notice comes by push and by the live connection. */
const shownNotices = new Set<string>();

const keyOf = ({ notification_id, photo_id }: JsonRecord): string | undefined =>
  toNonEmptyString(notification_id) ?? (photo_id == null ? undefined : `photo_rejected:${photo_id}`);

function textsOf({ title, body, below_minimum }: JsonRecord): { title: string; message: string } {
  const isHidden = below_minimum === true || below_minimum === 'true';
  return {
    title: toNonEmptyString(title) ?? (isHidden ? 'Profile paused: add real photos' : 'Photo removed'),
    message:
      toNonEmptyString(body) ??
      (isHidden
        ? 'Your profile is hidden until you add clear photos of yourself.'
        : 'One of your photos was removed because it did not clearly show you.'),
  };
}

/** The service took a photo away: the profile follows, and the member reads why. Never rejects. */
export async function showPhotoRemoval(notice: JsonRecord, review: () => void): Promise<void> {
  if (!claimNotificationResponse(shownNotices, keyOf(notice))) return;
  const scope = captureProfileScope();
  clearProfileStatusBundleSnapshot();
  await onRefreshProfile({ forceStatusBundle: true }).catch(() => {});
  if (getAppState() !== 'active' || !isProfileScopeCurrent(scope)) return;
  showAlert({
    ...textsOf(notice),
    buttons: [
      { text: 'Review photos', onPress: review },
      { text: 'OK', style: 'cancel' },
    ],
  });
}
