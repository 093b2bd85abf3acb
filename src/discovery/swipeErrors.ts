import { showAlert } from '../device/alert';
import { isNotTaken } from '../services/requests/apiErrors';
import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { onSessionCleared } from '../services/session/sessionStore';
import type { SwipeAction } from './swipeNews';

/** What a refused swipe means, wherever it was made. */
export type SwipeFailure =
  | 'accountUnavailable'
  | 'profileUnavailable'
  | 'tooFast'
  | 'blockedRelationship'
  | 'alreadySwiped'
  | 'photosNotReady'
  | 'other';

const hasWords =
  (...words: string[]) =>
  (message: string): boolean =>
    words.some((part) => message.includes(part));

const TESTS: Readonly<Record<Exclude<SwipeFailure, 'accountUnavailable' | 'other'>, (message: string) => boolean>> = {
  profileUnavailable: (message) => message.replace(/\.$/, '') === 'profile is no longer available',
  tooFast: hasWords('rate limit exceeded', 'too many requests', 'too quickly'),
  blockedRelationship: hasWords('user blocked'),
  alreadySwiped: hasWords('already swiped'),
  photosNotReady: hasWords('upload photos to start interacting with others', 'finish uploading your photos'),
};

function classifySwipeFailure(error: unknown): SwipeFailure {
  if (isAccountUnavailableError(error)) return 'accountUnavailable';
  const message = getErrorMessage(error).trim().toLowerCase();
  const kinds = Object.keys(TESTS) as (keyof typeof TESTS)[];
  return kinds.find((kind) => TESTS[kind](message)) ?? 'other';
}

/** By person, what the member answered and no reply confirmed. The service may have it, and then takes no other. */
const unconfirmed = new Map<number, SwipeAction>();

onSessionCleared(() => unconfirmed.clear());

interface FailedAnswer {
  userId: number;
  name: string;
  action: SwipeAction;
}

/** Whoever chose anew after a swipe that only seemed to fail is told that the first choice may count. */
export function takeSwipeFailure({ userId, name, action }: FailedAnswer, error: unknown): SwipeFailure {
  const failure = classifySwipeFailure(error);
  const earlier = unconfirmed.get(userId);
  if (failure === 'other' && !isNotTaken(error)) unconfirmed.set(userId, earlier ?? action);
  if (failure === 'alreadySwiped' && earlier && earlier !== action) {
    // Or this one, whose first attempt arrived unheard.
    const message = `Only your first answer about ${name} counts. It may be your earlier ${earlier}.`;
    showAlert({ title: 'Already answered', message });
  }
  return failure;
}

/** Nothing is left to ask of this person, so their profile can close. */
export const isSwipeOver = (failure: SwipeFailure): boolean =>
  failure === 'accountUnavailable' || failure === 'alreadySwiped' || failure === 'blockedRelationship';

/** What has failed, for whoever is no longer looking at that person. */
export const swipeName = (action: SwipeAction, name: string): string =>
  action === 'like' ? `Your like to ${name}` : `Your pass on ${name}`;

export const TOO_FAST = {
  title: 'Slow down',
  message: "You're swiping too quickly. Give it a moment and try again.",
};
