import { storeReview } from '../device/storeReview';
import { isGooglePlayBuild } from '../services/buildFlags';
import { createListeners } from '../services/listeners';

/** Good moments, after which the app may ask to be rated. */
export type HappyMoment = 'match' | 'conversation' | 'date';

const CONVERSATION_MIN_EACH_WAY = 3;

const listeners = createListeners<[HappyMoment]>();

export const ratingStore = (): 'play' | null => (isGooglePlayBuild() ? 'play' : null);

export const ratingCardAvailable = (): boolean => ratingStore() !== null && storeReview !== null;

export const onHappyMoment = listeners.add;

/** Nobody hears of it in a build that can't be rated. */
export function noteHappyMoment(moment: HappyMoment): void {
  if (ratingCardAvailable()) listeners.tell(moment);
}

/** Whether both have said something more than hello. */
export function isRealConversation(messages: readonly { sender: string }[]): boolean {
  const own = messages.filter(({ sender }) => sender === 'me').length;
  return Math.min(own, messages.length - own) >= CONVERSATION_MIN_EACH_WAY;
}

/** Never rejects: the store decides whether the member sees its card. */
export async function openRatingCard(): Promise<void> {
  try {
    if (storeReview && (await storeReview.isAvailable())) await storeReview.request();
  } catch {
    // Not being rated is no reason to say anything.
  }
}
