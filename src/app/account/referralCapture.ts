import { captureInstallReferrerOnce, capturePendingReferralCodeFromUrl } from '../../auth/referralCode';
import { getLaunchUrl, subscribeToUrls } from '../../device/links';
import { getShell, setShell } from '../shellState';

/** Keeps the code of an invitation, by link or by way of the store, and shows an invited guest the sign-up. */
export function captureReferrals(): () => void {
  let isStopped = false;
  const capture = async (url: string | null) => {
    const code = await capturePendingReferralCodeFromUrl(url);
    if (code && !isStopped && !getShell().signedIn) setShell({ authEntryScreen: 'Signup' });
  };
  // One after the other: the code of the link goes before the store's.
  getLaunchUrl()
    .then(capture)
    .catch(() => {})
    .then(captureInstallReferrerOnce)
    .catch(() => {});
  const stopUrls = subscribeToUrls((url) => {
    capture(url).catch(() => {});
  });
  return () => {
    isStopped = true;
    stopUrls();
  };
}
