import { fixedText } from '../services/requests/apiErrors';
import { number, or, recordOf } from '../services/requests/replyShapes';
import { askService, queryOf, tellService } from '../services/requests/serviceCalls';
import type { HappyMoment } from './happyMoments';

/** The good moment after which a member is asked, and the store to which the rating goes. */
export interface RatingOccasion {
  trigger: HappyMoment;
  store: 'play';
}

export type RatingAnswer = 'yes' | 'no' | 'closed';

const failure = fixedText('');

/** Whether the service wants the member asked. Without a clear yes nobody is. */
export const shouldAskForRating = ({ trigger, store }: RatingOccasion): Promise<boolean> =>
  askService(`/app-rating/prompt${queryOf({ trigger, store })}`, {
    failure,
    read: recordOf({ show: (value) => value === true }),
  }).then(
    ({ show }) => show,
    () => false,
  );

/** The number under which the service keeps the answers; null when it gave none. */
export const markRatingShown = (occasion: RatingOccasion, accountScope?: string): Promise<number | null> =>
  askService('/app-rating/shown', {
    method: 'POST',
    body: occasion,
    accountScope,
    failure,
    read: recordOf({ id: or(number, null) }),
  }).then(
    ({ id }) => id,
    () => null,
  );

interface GivenAnswer {
  id: number;
  answer: RatingAnswer;
  feedback?: string;
}

export const tellRatingAnswer = (body: GivenAnswer, accountScope?: string): Promise<void> =>
  tellService('/app-rating/answer', { method: 'POST', body, failure, accountScope });

/** A bare answer may be lost. */
export function sendRatingAnswer(id: number | null, answer: RatingAnswer): void {
  if (id !== null) tellRatingAnswer({ id, answer }).catch(() => {});
}
