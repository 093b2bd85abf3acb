import { StackActions } from '@react-navigation/native';
import { captureInstallReferrerOnce, capturePendingReferralCodeFromUrl } from '../../auth/referralCode';
import { getLaunchUrl, subscribeToUrls } from '../../device/links';
import { currentRouteName, navigationRef } from '../navigation/navigationRef';
import { getShell, setShell } from '../shellState';

/** Opens the sign-up over whatever the guest has open, so that a half-filled form is still there below it. */
function showSignup(): void {
  setShell({ authEntryScreen: 'Signup' });
  if (navigationRef.isReady() && currentRouteName() !== 'Signup') navigationRef.dispatch(StackActions.push('Signup'));
}

/** Keeps the code of an invitation, by link or by way of the store, and shows an invited guest the sign-up. */
export function captureReferrals(): () => void {
  let isStopped = false;
  const capture = async (url: string | null) => {
    const code = await capturePendingReferralCodeFromUrl(url);
    if (code && !isStopped && !getShell().signedIn) showSignup();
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
