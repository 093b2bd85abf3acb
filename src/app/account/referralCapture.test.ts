import { getPendingReferralCode } from '../../auth/referralCode';
import { settle } from '../../device/scriptedSettle';
import { steering, steerPhone } from '../../device/steering';
import { getShell, restartShell, setShell } from '../shellState';
import { captureReferrals } from './referralCapture';

const seen = async () => [await getPendingReferralCode(), getShell().authEntryScreen];

beforeEach(() => {
  localStorage.clear();
  restartShell();
});

afterEach(() => window.history.replaceState(null, '', '/'));

test('the code of the launch link goes before the store’s, and shows the guest the sign-up', async () => {
  window.history.replaceState(null, '', '/?ref=LINK');
  steering.installReferrer = 'ref=STORE';
  const stop = captureReferrals();
  await settle();
  expect(await seen()).toEqual(['LINK', 'Signup']);
  stop();
});

test('a link that comes later is kept for whoever signs up next, and moves no member', async () => {
  const stop = captureReferrals();
  await settle();
  setShell({ signedIn: true });
  localStorage.clear();
  steerPhone('url', 'https://localhost/invite?ref=LATER');
  await settle();
  expect(await seen()).toEqual(['LATER', 'WelcomeIntro']);
  stop();
  localStorage.clear();
  setShell({ signedIn: false });
  steerPhone('url', 'https://localhost/invite?ref=LATE');
  await settle();
  expect(await seen()).toEqual([null, 'WelcomeIntro']);
});
