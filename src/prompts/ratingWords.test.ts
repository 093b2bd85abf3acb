import { keyValueStore } from '../device/keyValueStore';
import { type AskedCall, playService, reply } from '../services/requests/scriptedService';
import { sendRatingWords, sendWaitingRatingWords } from './ratingWords';

jest.mock('../services/session/sessionStore', () => ({
  ...jest.requireActual('../services/session/sessionStore'),
  getSession: async () => ({ email: 'rudo@mail.example' }),
}));
jest.mock('../services/requests/requestRoad', () => ({
  authFetch: (path: string, init: RequestInit) => fetch(`https://service.example${path}`, init),
}));

const occasion = { trigger: 'match', store: 'play' } as const;
const KEY = 'livoza_rating_words:rudo%40mail.example';

const bodyOf = ({ body }: Pick<AskedCall, 'body'>) => JSON.parse(String(body));

beforeEach(() => localStorage.clear());
afterEach(() => jest.restoreAllMocks());

test.each([
  { name: 'without a network', id: 7 },
  { name: 'when the service had given no number', id: null },
])('words written $name reach the service later, once', async ({ id }) => {
  let isReachable = false;
  const asked = playService(({ path }) => {
    if (!isReachable) throw new Error('No network');
    return reply(200, path.endsWith('/shown') ? { id: 9 } : {});
  });
  await sendRatingWords({ id, occasion, feedback: 'Larger letters' });
  expect(await keyValueStore.getItem(KEY)).toContain('Larger letters');
  asked.length = 0;
  isReachable = true;
  await sendWaitingRatingWords();
  await sendWaitingRatingWords();
  const answers = asked.filter(({ path }) => path === '/app-rating/answer');
  expect(answers.map(bodyOf)).toEqual([{ id: id ?? 9, answer: 'no', feedback: 'Larger letters' }]);
  expect(await keyValueStore.getItem(KEY)).toBeNull();
});

test('words that the service refuses hold up none of the others', async () => {
  const texts: unknown[] = [];
  playService(() => {
    throw new Error('No network');
  });
  for (const feedback of ['first', 'second']) await sendRatingWords({ id: 7, occasion, feedback });
  playService(({ body }) => {
    texts.push(bodyOf({ body }).feedback);
    return reply(texts.length === 1 ? 422 : 200, {});
  });
  await sendWaitingRatingWords();
  expect(texts).toEqual(['first', 'second']);
  expect(await keyValueStore.getItem(KEY)).toBeNull();
});
