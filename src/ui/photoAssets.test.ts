/*
 * Checks how photo URLs are paired with the service's assets, how wrong values are handled, and
 * which addresses end up on display. The pairing cases read only the focus point, since it shows
 * which asset a photo was given.
 */
import type { ServerPhotoAsset } from '../services/api/profileReplies';
import { normalizePhotoAssets, photoAssetsToDisplayUrls } from './photoAssets';

const url = (name: string) => `https://media.example/${name}.jpg`;
/**
 * Carries its own address, so it can be found by it; a bare focus_x can only be matched by its
 * place.
 */
const asset = (name: string, focus: number): ServerPhotoAsset => ({ url: url(name), focus_x: focus });

// Without a matching address, equal counts go by the place in the full list: 'd' is the second
// photo kept, yet takes the fourth asset, 0.4. With unequal counts, places are trusted only if
// there are as many assets as shareable photos, or fewer than URLs in a list that is all
// shareable.
test.each([
  {
    name: 'side by side, each URL takes the asset at its own place',
    urls: [url('a'), url('b')],
    assets: [{ focus_x: 0.1 }, { focus_x: 0.2 }],
    focus: [0.1, 0.2],
  },
  {
    name: 'a local file in the list costs nobody else the focus point',
    urls: ['file:///a.jpg', url('b'), '', url('d')],
    assets: [{ focus_x: 0.1 }, { focus_x: 0.2 }, { focus_x: 0.3 }, { focus_x: 0.4 }],
    focus: [0.2, 0.4],
  },
  {
    name: 'URLs left out by the caller: the address tells the asset',
    urls: [url('b'), url('c')],
    assets: [asset('a', 0.1), asset('b', 0.2), asset('c', 0.3)],
    focus: [0.2, 0.3],
  },
  {
    name: 'URLs left out, addresses that differ: better no focus point than the one of another photo',
    urls: [url('b-signed'), url('c')],
    assets: [asset('a', 0.1), asset('b', 0.2), asset('c', 0.3)],
    focus: [null, 0.3],
  },
  {
    name: 'assets only for what is shown',
    urls: ['content://a', url('b'), url('c')],
    assets: [{ focus_x: 0.2 }, { focus_x: 0.3 }],
    focus: [0.2, 0.3],
  },
  { name: 'fewer assets than photos', urls: [url('a'), url('b')], assets: [{ focus_x: 0.1 }], focus: [0.1, null] },
  { name: 'no assets', urls: [url('a')], assets: null, focus: [null] },
])('$name', ({ urls, assets, focus }) => {
  const normalized = normalizePhotoAssets(urls, assets);
  expect(normalized.map(({ focusX }) => focusX)).toEqual(focus);
});

test('what the service got wrong is held in bounds or dropped', () => {
  // The cast lets in what the type forbids. The fractions 1.4 and -0.2 are clamped to 1 and 0,
  // while a width that came as text turns into null and isn't parsed.
  const wrong = { url: '', focus_x: 1.4, focus_y: -0.2, width: '1080', height: 1350 } as unknown as ServerPhotoAsset;
  expect(normalizePhotoAssets([url('a')], [wrong])).toEqual([
    {
      url: url('a'),
      focusX: 1,
      focusY: 0,
      width: null,
      height: 1350,
      variants: { feed: url('a'), full: url('a'), thumb: url('a') },
    },
  ]);
});

test('a photo shows its feed variant, and not at all when that is no shareable address', () => {
  const assets = normalizePhotoAssets(
    [url('a'), url('b'), 'DATA:image/png;base64,AA=='],
    [{ variants: { feed: url('a-feed') } }, { variants: { feed: 'file:///b.jpg' } }, {}],
  );
  // 'b' is gone although its own URL could be shown: that one is tried only when the feed variant
  // is empty. The inline photo has no variants and falls back to its URL, whose capitals don't
  // matter.
  expect(photoAssetsToDisplayUrls(assets)).toEqual([url('a-feed'), 'DATA:image/png;base64,AA==']);
});
