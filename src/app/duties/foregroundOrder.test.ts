import { finishedProfile } from '../../answers/scriptedProfile';
import { dismissAllPushes } from '../../device/push';
import { steerPhone } from '../../device/steering';
import { retryQueuedProfilePhotos } from '../../media/photoQueue';
import { flushQueuedOnboardingDraftSync } from '../../onboarding/draft/onboardingDraftSync';
import { FOREGROUND_SETTLE_MS } from '../../services/lifecycleBus';
import { recheckAccountStatus } from '../account/accountStatusCheck';
import { recheckEmailVerification } from '../account/emailVerificationCheck';
import { flushNotificationOpens } from '../notifications/notificationOpens';
import { setupPushNotifications } from '../notifications/pushSetup';
import { isCompletedProfileSyncDue, syncCompletedProfile } from '../ownProfile/completedProfileSync';
import { dropAbandonedOnboardingMarker } from '../ownProfile/onboardingMarker';
import { refreshProfileThrottled } from '../ownProfile/profileRefresh';
import { signInMember } from '../scriptedMember';
import { setShell, showProfile } from '../shellState';
import { reportClientBuildOnce } from './clientBuildReport';
import { startDuties } from './duties';
import { runForegroundHeartbeat } from './heartbeat';
import { promptForLocation, refreshLocation } from './locationRefresh';
import { scheduleTabBadgeRefresh } from './tabBadges';

jest.mock('../../chat/outbox/outboxFlush');
jest.mock('../../device/push');
jest.mock('../../media/photoQueue');
jest.mock('../../onboarding/draft/onboardingDraftSync');
jest.mock('../../services/webSocket');
jest.mock('../account/accountStatusCheck');
jest.mock('./clientBuildReport');
jest.mock('../ownProfile/completedProfileSync');
jest.mock('../account/emailVerificationCheck');
jest.mock('./heartbeat');
jest.mock('./locationRefresh');
jest.mock('../notifications/notificationOpens');
jest.mock('../ownProfile/onboardingMarker');
jest.mock('../ownProfile/profileRefresh');
jest.mock('../notifications/pushSetup');
jest.mock('./tabBadges');

const WORK = {
  runForegroundHeartbeat,
  reportClientBuildOnce,
  retryQueuedProfilePhotos,
  flushQueuedOnboardingDraftSync,
  syncCompletedProfile,
  flushNotificationOpens,
  recheckEmailVerification,
  refreshProfileThrottled,
  dismissAllPushes,
  refreshLocation,
  promptForLocation,
  setupPushNotifications,
  scheduleTabBadgeRefresh,
  recheckAccountStatus,
  dropAbandonedOnboardingMarker,
};

type Name = keyof typeof WORK;
const MEMBER_ONLY: Name[] = [
  'syncCompletedProfile',
  'refreshLocation',
  'promptForLocation',
  'setupPushNotifications',
  'scheduleTabBadgeRefresh',
];

test.each<{ name: string; enter: () => void; without: Name[] }>([
  {
    name: 'a member',
    enter() {},
    without: ['flushQueuedOnboardingDraftSync', 'recheckEmailVerification', 'dropAbandonedOnboardingMarker'],
  },
  {
    name: 'behind the email gate, in the middle of the wizard',
    enter() {
      setShell({ emailGateOpen: false });
      showProfile(finishedProfile({ hasCompletedOnboarding: false }));
    },
    without: MEMBER_ONLY,
  },
])('$name comes back: the work is done in its order', async ({ enter, without }) => {
  jest.useFakeTimers();
  await signInMember(finishedProfile());
  enter();
  const done: string[] = [];
  for (const [name, work] of Object.entries(WORK)) {
    (work as jest.Mock).mockImplementation(async () => {
      done.push(name);
    });
  }
  jest.mocked(isCompletedProfileSyncDue).mockReturnValue(true);

  const stop = startDuties();
  steerPhone('appState', 'background');
  await jest.advanceTimersByTimeAsync(1000);
  steerPhone('appState', 'active');
  await jest.advanceTimersByTimeAsync(FOREGROUND_SETTLE_MS - 1);
  done.length = 0;
  await jest.advanceTimersByTimeAsync(1);
  expect(done).toEqual(Object.keys(WORK).filter((name) => !without.includes(name as Name)));
  stop();
  jest.useRealTimers();
});
