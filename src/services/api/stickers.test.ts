import { settle } from '../../device/scriptedSettle';
import { makeSession, playService, reply } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';
import { deleteSticker, getStickers, makeSticker, type StickerState, setCachedStickers } from './stickers';

const sticker = (id: number) => ({ id, url: `https://x.example/${id}.webp`, words: null });
const state = (...own: number[]): StickerState => ({
  packs: [],
  mine: own.map(sticker),
  can_make: true,
  removed_urls: [],
});
const ownIds = (stickers: StickerState | null) => stickers?.mine.map(({ id }) => id);

beforeEach(async () => {
  await clearSession();
  await saveSession(makeSession('rudo'));
});

afterEach(() => jest.restoreAllMocks());

test('stickers are fetched once in ten minutes, and "none offered" is an answer too', async () => {
  const now = jest.spyOn(Date, 'now');
  const start = Date.now();
  const asked = playService((_call, count) => (count === 1 ? reply(404) : reply(200, state(1))));
  expect([await getStickers(), await getStickers()]).toEqual([null, null]);
  expect(asked).toHaveLength(1);
  now.mockReturnValue(start + 700_000);
  const both = await Promise.all([getStickers(), getStickers(true)]);
  expect([both.map(ownIds), asked.length]).toEqual([[[1], [1]], 2]);
  await getStickers(true);
  expect(asked).toHaveLength(3);
});

test('a slow fetch neither brings back a deleted sticker nor outlives the sign-out', async () => {
  const answers: ((response: Response) => void)[] = [];
  playService(() => new Promise((answer) => answers.push(answer)));
  const slow = getStickers(true);
  await settle();
  setCachedStickers(state(2));
  answers.shift()?.(reply(200, state(1, 2)));
  expect(ownIds(await slow)).toEqual([2]);
  expect(ownIds(await getStickers())).toEqual([2]);

  const late = getStickers(true);
  await settle();
  await clearSession();
  answers.shift()?.(reply(200, state(1)));
  await late.catch(() => null);
  await saveSession(makeSession('farai'));
  playService(() => reply(200, state(9)));
  expect(ownIds(await getStickers())).toEqual([9]);
});

test('a refusal carries the service’s words and its status; a damaged sticker is left out', async () => {
  playService((_call, count) => (count === 1 ? reply(409, { detail: 'It is being reviewed.' }) : reply(500)));
  await expect(deleteSticker(4)).rejects.toMatchObject({ message: 'It is being reviewed.', status: 409 });
  await expect(deleteSticker(4)).rejects.toThrow("We couldn't delete that sticker.");
  await expect(makeSticker('file:///no-picture.jpg')).rejects.toThrow('Try another picture.');
  playService(() => reply(200, { ...state(1), mine: [sticker(1), { id: 2 }], removed_urls: null }));
  expect(await getStickers()).toEqual({ ...state(1), removed_urls: [] });
});
