import { flag, number, type Read, recordOf } from '../../services/requests/replyShapes';
import type { TabName } from '../navigation/routes';

export const updateStatus = recordOf(
  {},
  {
    /** The running code must be replaced as soon as nothing is lost by it. */
    urgent: flag,
    /** There is newer code. */
    behind: flag,
    /** The service knows the running code. */
    known: flag,
    check_after_seconds: number,
  },
);

export type UpdateStatus = Read<typeof updateStatus>;

const JUST_OPENED_MS = 12_000;
export const DEFAULT_CHECK_AFTER_MS = 600_000;
const MIN_CHECK_AFTER_MS = 60_000;

type RouteName = keyof ReactNavigation.RootParamList | TabName;

/** Nothing is lost when the app starts again here. */
const SAFE_ROUTES: ReadonlySet<string> = new Set<RouteName>([
  'Home',
  'Daily',
  'Explore',
  'Meets',
  'Likes',
  'Matches',
  'Profile',
  'WelcomeIntro',
  'Login',
  'Signup',
]);

/** The member is paying, writing or proving something. */
const NEVER_INTERRUPT_ROUTES: ReadonlySet<string> = new Set<RouteName>([
  'MeetCheckout',
  'Verification',
  'DeleteAccount',
  'ChangePassword',
  'AccountEmail',
  'ForgotPassword',
  'EmailLogin',
  'UsernameLogin',
  'EmailSignup',
  'UsernameSignup',
  'SuggestMeetup',
  'EditProfile',
  'Chat',
  'MeetChat',
  'CommunicationThread',
  'GoldReachOut',
  'SOSReport',
  'Feedback',
]);

interface SwitchMoment {
  /** The member sees the app. Behind their back it may be holding what another one, such as the camera, gives back. */
  isInFront: boolean;
  /** A gate that has no screens of its own: the member types a code, sets up their recovery, shows a face. */
  isAtGate: boolean;
  /** A downloaded update waits. */
  isPending: boolean;
  isUrgent: boolean;
  /** The screens that lie upon each other, the one in front last; none before the first. */
  routeNames: readonly string[];
  /** The member has touched the screen since the app was opened. */
  isTouched: boolean;
  openForMs: number;
}

/** Whether the app may start again in newer code without disturbing the member. */
export function canSwitchNow(moment: SwitchMoment): boolean {
  const { isInFront, isAtGate, isPending, isUrgent, routeNames, isTouched, openForMs } = moment;
  if (!isPending || !isInFront || isAtGate) return false;
  // Also one below: the terms lie over a half-filled form.
  if (routeNames.some((name) => NEVER_INTERRUPT_ROUTES.has(name))) return false;
  const current = routeNames.at(-1);
  return isUrgent || (!isTouched && openForMs <= JUST_OPENED_MS && (!current || SAFE_ROUTES.has(current)));
}

interface LastAsk {
  /** 0 before the first one. */
  askedAt: number;
  checkAfterMs: number;
  wasBehind: boolean;
}

export const shouldAskAgain = ({ askedAt, checkAfterMs, wasBehind }: LastAsk, now: number): boolean =>
  askedAt === 0 || wasBehind || Math.abs(now - askedAt) >= Math.max(MIN_CHECK_AFTER_MS, checkAfterMs);

/** Whether to ask the update service itself: yes, too, while our own service has said nothing. */
export const shouldCheckForUpdate = (status: UpdateStatus | null): boolean =>
  !status?.known || Boolean(status.behind || status.urgent);
