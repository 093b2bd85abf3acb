import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { isRefusal } from '../services/requests/apiErrors';
import { listOrEmpty, number, oneOf, or, type Read, recordOf, text } from '../services/requests/replyShapes';
import { getCurrentAuthSessionScope } from '../services/session/authScope';
import { atMemberEntry } from '../services/session/memberStorage';
import { markRatingShown, tellRatingAnswer } from './appRatingApi';

const ratingWords = recordOf({
  /** The number under which the service keeps the answers; null until it has given one. */
  id: or(number, null),
  occasion: recordOf({ trigger: oneOf('match', 'conversation', 'date'), store: oneOf('play') }),
  feedback: text,
});

type RatingWords = Read<typeof ratingWords>;

const PREFIX = 'livoza_rating_words:';

const waitingAt = async (key: string): Promise<RatingWords[]> =>
  listOrEmpty(ratingWords)(parseJson(await keyValueStore.getItem(key)));

const keep = (key: string, words: readonly RatingWords[]): Promise<void> =>
  words.length > 0 ? keyValueStore.setItem(key, JSON.stringify(words)) : keyValueStore.removeItem(key);

/** What the member would like to be better. It was thanked for, so it waits on the phone until the service has it. */
export const sendRatingWords = (words: RatingWords): Promise<unknown> =>
  atMemberEntry(PREFIX, async (key) => {
    const waiting = [...(await waitingAt(key)), words];
    // A full disk is no reason not to send it now.
    await keep(key, waiting).catch(() => {});
    await tellWaiting(key, waiting);
  });

/** Never rejects. */
export const sendWaitingRatingWords = (): Promise<unknown> =>
  atMemberEntry(PREFIX, async (key) => tellWaiting(key, await waitingAt(key)));

async function tellWaiting(key: string, waiting: readonly RatingWords[]): Promise<void> {
  const accountScope = getCurrentAuthSessionScope()?.accountKey ?? '';
  const [words, ...others] = waiting;
  if (!words) return;
  const id = words.id ?? (await markRatingShown(words.occasion, accountScope));
  if (id === null) return;
  if (words.id === null) await keep(key, [{ ...words, id }, ...others]);
  try {
    await tellRatingAnswer({ id, answer: 'no', feedback: words.feedback }, accountScope);
  } catch (error) {
    if (!isRefusal(error)) throw error;
  }
  await keep(key, others);
  await tellWaiting(key, others);
}
