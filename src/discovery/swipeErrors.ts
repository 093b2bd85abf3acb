import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';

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

export function classifySwipeFailure(error: unknown): SwipeFailure {
  if (isAccountUnavailableError(error)) return 'accountUnavailable';
  const message = getErrorMessage(error).trim().toLowerCase();
  const kinds = Object.keys(TESTS) as (keyof typeof TESTS)[];
  return kinds.find((kind) => TESTS[kind](message)) ?? 'other';
}

/** Nothing is left to ask of this person, so their profile can close. */
export const isSwipeOver = (failure: SwipeFailure): boolean =>
  failure === 'accountUnavailable' || failure === 'alreadySwiped' || failure === 'blockedRelationship';

/** What has failed, for whoever is no longer looking at that person. */
export const swipeName = (action: 'like' | 'pass', name: string): string =>
  action === 'like' ? `Your like to ${name}` : `Your pass on ${name}`;

export const TOO_FAST = {
  title: 'Slow down',
  message: "You're swiping too quickly. Give it a moment and try again.",
};
