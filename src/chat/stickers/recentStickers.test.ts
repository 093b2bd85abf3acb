import { keyValueStore } from '../../device/keyValueStore';
import { liveRecent, loadRecentStickers, rememberRecentSticker } from './recentStickers';

const sticker = (id: number, words: string | null = null) => ({ id, url: `https://x.example/${id}.webp`, words });
const ids = (stickers: readonly { id: number }[]) => stickers.map(({ id }) => id);

test('the newest 24 are kept, each once', async () => {
  await keyValueStore.setItem('livoza_recent_stickers_v1', JSON.stringify([sticker(1), { id: 'x' }, null]));
  for (let id = 2; id <= 25; id += 1) await rememberRecentSticker(sticker(id));
  expect(ids(await rememberRecentSticker(sticker(3)))).toEqual([3, ...Array.from({ length: 22 }, (_, i) => 25 - i), 2]);
  await keyValueStore.setItem('livoza_recent_stickers_v1', 'x');
  expect(await loadRecentStickers()).toEqual([]);
});

test('recent stickers show as they are now, and not at all when they are gone', () => {
  const state = {
    packs: [{ slug: 'cats', name: 'Cats', icon_url: '', stickers: [sticker(1, 'a lion'), sticker(2)] }],
    mine: [sticker(2, 'my own')],
    can_make: false,
    removed_urls: [],
  };
  expect(liveRecent([sticker(2), sticker(9), sticker(1)], state)).toEqual([sticker(2, 'my own'), sticker(1, 'a lion')]);
  expect(liveRecent([sticker(1)], null)).toEqual([]);
});
