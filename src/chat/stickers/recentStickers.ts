import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import type { Sticker, StickerState } from '../../services/api/stickers';
import { inTurn } from '../../services/inTurn';
import { isJsonRecord } from '../../services/jsonRecord';

export const RECENT_STICKERS_KEY = 'livoza_recent_stickers_v1';
const RECENT_STICKERS_MAX = 24;

export type RecentSticker = Pick<Sticker, 'id' | 'url' | 'words'>;

const isRecentSticker = (value: unknown): value is RecentSticker =>
  isJsonRecord(value) && typeof value.id === 'number' && typeof value.url === 'string';

/** Newest first. */
export async function loadRecentStickers(): Promise<RecentSticker[]> {
  const stored = parseJson(await keyValueStore.getItem(RECENT_STICKERS_KEY).catch(() => null));
  return Array.isArray(stored) ? stored.filter(isRecentSticker) : [];
}

/** One after another, so that of two quick ones none is forgotten. */
export const rememberRecentSticker = ({ id, url, words }: RecentSticker): Promise<RecentSticker[]> =>
  inTurn(RECENT_STICKERS_KEY, async () => {
    const others = (await loadRecentStickers()).filter((sticker) => sticker.id !== id);
    const recent = [{ id, url, words: words ?? null }, ...others].slice(0, RECENT_STICKERS_MAX);
    await keyValueStore.setItem(RECENT_STICKERS_KEY, JSON.stringify(recent)).catch(() => {});
    return recent;
  });

/** The recent stickers as they are now; those that are gone drop out. */
export function liveRecent(recent: readonly RecentSticker[], state: StickerState | null): Sticker[] {
  if (!state) return [];
  const offered = [...state.packs.flatMap(({ stickers }) => stickers), ...state.mine];
  const byId = new Map(offered.map((sticker) => [sticker.id, sticker]));
  return recent.flatMap(({ id }) => byId.get(id) ?? []);
}
