/*
 * Checks which work is done, and in which order, once the phone has come back to the foreground
 * and the settle time is over. The pieces of work are mocked to write down their names. The test
 * starts the duties, sends the phone to the background and back, and compares the names with the
 * list below, less those that don't apply to the person.
 */
import { dismissAllPushes } from '../device/push';
import { steerPhone } from '../device/steering';
import { retryQueuedProfilePhotos } from '../media/photoQueue';
import { flushQueuedOnboardingDraftSync } from '../onboarding/onboardingDraftSync';
import { recheckAccountStatus } from './accountStatusCheck';
import { reportClientBuildOnce } from './clientBuildReport';
import { isCompletedProfileSyncDue, syncCompletedProfile } from './completedProfileSync';
import { startDuties } from './duties';
import { recheckEmailVerification } from './emailVerificationCheck';
import { runForegroundHeartbeat } from './heartbeat';
import { FOREGROUND_SETTLE_MS } from './lifecycleBus';
import { promptForLocation, refreshLocation } from './locationRefresh';
import { flushNotificationOpens } from './notificationOpens';
import { dropAbandonedOnboardingMarker } from './onboardingMarker';
import { refreshProfileThrottled } from './profileRefresh';
import { setupPushNotifications } from './pushSetup';
import { finishedProfile, signInMember } from './scriptedMember';
import { setShell, showProfile } from './shellState';
import { scheduleTabBadgeRefresh } from './tabBadges';

jest.mock('../chat/outboxFlush');
jest.mock('../device/push');
jest.mock('../media/photoQueue');
jest.mock('../onboarding/onboardingDraftSync');
jest.mock('../services/webSocket');
jest.mock('./accountStatusCheck');
jest.mock('./clientBuildReport');
jest.mock('./completedProfileSync');
jest.mock('./emailVerificationCheck');
jest.mock('./heartbeat');
jest.mock('./locationRefresh');
jest.mock('./notificationOpens');
jest.mock('./onboardingMarker');
jest.mock('./profileRefresh');
jest.mock('./pushSetup');
jest.mock('./tabBadges');

/**
 * The order here is the expected order, since Object.keys gives the names as they are written.
 * Moving a line changes what the test demands.
 */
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
/**
 * Left out for someone who isn't a full member yet. Only looked up, so its order doesn't matter.
 */
const MEMBER_ONLY: Name[] = [
  'syncCompletedProfile',
  'refreshProfileThrottled',
  'refreshLocation',
  'promptForLocation',
  'setupPushNotifications',
  'scheduleTabBadgeRefresh',
];

// The two cases complement each other: the two pieces a member goes without are done for the other
// person, who goes without the member's six.
test.each<{ name: string; enter: () => void; without: Name[] }>([
  { name: 'a member', enter() {}, without: ['recheckEmailVerification', 'dropAbandonedOnboardingMarker'] },
  {
    name: 'behind the email gate, in the middle of the wizard',
    // Changes the member who has just signed in, before the duties start.
    enter() {
      setShell({ emailGateOpen: false });
      showProfile(finishedProfile({ hasCompletedOnboarding: false }));
    },
    without: MEMBER_ONLY,
  },
])('$name comes back: the work is done in its order', async ({ enter, without }) => {
  // Comes before the duties start, so that their timers run on the fake clock.
  jest.useFakeTimers();
  await signInMember(finishedProfile());
  enter();
  const done: string[] = [];
  for (const [name, work] of Object.entries(WORK)) {
    // The name is written as soon as the work is called, so the list shows the order of starting,
    // not of finishing.
    (work as jest.Mock).mockImplementation(async () => {
      done.push(name);
    });
  }
  // The bare mock would give undefined, which reads as not due.
  jest.mocked(isCompletedProfileSyncDue).mockReturnValue(true);

  const stop = startDuties();
  // Gone to the background first, so that 'active' is a return.
  steerPhone('appState', 'background');
  await jest.advanceTimersByTimeAsync(1000);
  steerPhone('appState', 'active');
  await jest.advanceTimersByTimeAsync(FOREGROUND_SETTLE_MS - 1);
  // Emptied one millisecond before the settle time ends: what the start or the return itself set
  // off doesn't count.
  done.length = 0;
  await jest.advanceTimersByTimeAsync(1);
  // filter keeps the order, so a missing, repeated, extra or misplaced name fails.
  expect(done).toEqual(Object.keys(WORK).filter((name) => !without.includes(name as Name)));
  stop();
  jest.useRealTimers();
});
