import type { ServerPhotoAsset } from '../services/api/profileReplies';
import type { PhotoAsset } from '../services/profileRecords';

/** What a profile card may show: hosted photos and inline ones, never a file of somebody's phone. */
export const isShareableImageUri = (uri: string): boolean => /^(https?:\/\/|data:image\/)/i.test(uri);

export function normalizePhotoAssets(
  urls: readonly string[],
  serverAssets?: readonly ServerPhotoAsset[] | null,
): PhotoAsset[] {
  const assets = serverAssets ?? [];
  const parallel = urls.length === assets.length;
  const shareable = urls.map((url, index) => ({ url, index })).filter(({ url }) => isShareableImageUri(url));
  const whole = shareable.length === urls.length;

  return shareable.map(({ url, index }, position) => {
    if (whole && parallel) return toPhotoAsset(url, assets[index]);
    // Somebody left out a URL, so the positions no longer tell whose focus point this is; the address does.
    const own = assets.find((asset) => asset?.url === url);
    if (own || parallel) return toPhotoAsset(url, own ?? assets[index]);
    const inStep = shareable.length === assets.length || (whole && assets.length < urls.length);
    return toPhotoAsset(url, inStep ? assets[position] : undefined);
  });
}

function toPhotoAsset(keptUrl: string, asset: ServerPhotoAsset | undefined): PhotoAsset {
  const url = asset?.url || keptUrl;
  const { feed, full, thumb } = asset?.variants ?? { feed: keptUrl, full: keptUrl, thumb: keptUrl };
  return {
    url,
    focusX: toFraction(asset?.focus_x),
    focusY: toFraction(asset?.focus_y),
    width: toNumber(asset?.width),
    height: toNumber(asset?.height),
    variants: { feed: feed ?? url, full: full ?? url, thumb: thumb ?? url },
  };
}

const toNumber = (value: unknown): number | null => (typeof value === 'number' ? value : null);

const toFraction = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? Math.min(1, Math.max(0, value)) : null;

/** May be shorter than the list of assets: a photo without a displayable address is left out. */
export const photoAssetsToDisplayUrls = (assets: readonly PhotoAsset[]): string[] =>
  assets.map((asset) => asset.variants.feed || asset.url).filter(isShareableImageUri);
