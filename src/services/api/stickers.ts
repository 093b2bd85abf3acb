import { createStore } from 'zustand/vanilla';
import { editImage } from '../../device/imageEditing';
import { isRecent } from '../../device/isRecent';
import { ApiError, type FailureText, rawDetailOr } from '../requests/apiErrors';
import { flag, listOrEmpty, number, or, type Read, recordOf, text } from '../requests/replyShapes';
import { askService, imageForm, type ServiceCall } from '../requests/serviceCalls';
import { onSessionCleared } from '../session/sessionStore';

/** The edge of a sticker in pixels, where the service doesn't tell it. */
export const STICKER_SIZE = 512;

const FRESH_MS = 10 * 60 * 1000;
const MAKE_TIMEOUT_MS = 45_000;
const PICTURE_WIDTH = 1024;
const UNUSABLE_PICTURE = "We couldn't make that sticker. Try another picture.";

const neededFields = { id: number, url: text, words: or(text, null) };
const sizes = { width: number, height: number };

const stickerState = recordOf({
  packs: listOrEmpty(
    recordOf({ slug: text, name: text, icon_url: or(text, ''), stickers: listOrEmpty(recordOf(neededFields, sizes)) }),
  ),
  mine: listOrEmpty(recordOf(neededFields, { ...sizes, offer_status: text, review_message: text })),
  /** The member may make another one. */
  can_make: or(flag, false),
  /** No longer served; a message with such a picture shows as removed. */
  removed_urls: listOrEmpty(text),
});

export type StickerState = Read<typeof stickerState>;
export type StickerPack = StickerState['packs'][number];
export type Sticker = StickerPack['stickers'][number];
/** `offer_status`: "offered", "approved" or "rejected"; missing while only the member can send it. */
export type OwnSticker = StickerState['mine'][number];

const ask = (path: string, failure: FailureText, call: Omit<ServiceCall, 'failure'> = {}): Promise<StickerState> =>
  askService(`/stickers${path}`, { ...call, failure, read: stickerState });

/** Null when the service offers no stickers. */
export const fetchStickers = (): Promise<StickerState | null> =>
  ask('', rawDetailOr("We couldn't load stickers.")).catch((error: unknown) => {
    if (error instanceof ApiError && error.status === 404) return null;
    throw error;
  });

export async function makeSticker(pictureUri: string): Promise<StickerState> {
  const changes = [
    // Read at a quarter of the memory that the camera's full size takes.
    { kind: 'fitWithin', side: 2 * PICTURE_WIDTH },
    { kind: 'resize', width: PICTURE_WIDTH },
  ] as const;
  const picture = await editImage(pictureUri, changes, { format: 'png', quality: 0.9 }).catch((cause: unknown) => {
    throw new Error(UNUSABLE_PICTURE, { cause });
  });
  return ask('/mine', rawDetailOr(UNUSABLE_PICTURE), {
    method: 'POST',
    body: await imageForm({ uri: picture.uri, mimeType: 'image/png', prefix: 'sticker' }),
    timeoutMs: MAKE_TIMEOUT_MS,
  });
}

export const deleteSticker = (stickerId: number): Promise<StickerState> =>
  ask(`/mine/${stickerId}`, rawDetailOr("We couldn't delete that sticker."), { method: 'DELETE' });

/** Offers a sticker to everyone; the service's team looks at it first. */
export const offerSticker = (stickerId: number): Promise<StickerState> =>
  ask(`/mine/${stickerId}/offer`, rawDetailOr("We couldn't offer that sticker."), { method: 'POST' });

interface StickerCache {
  /** Null when the service offers none, or hasn't told yet. */
  state: StickerState | null;
  /** Null before the first answer. */
  at: number | null;
}

const NOTHING: StickerCache = { state: null, at: null };

/** The stickers as they were last known, for every view that shows them. */
export const stickerCache = createStore(() => NOTHING);

let running: Promise<StickerState | null> | null = null;
/** Raised by whatever is newer than a fetch that is under way. */
let generation = 0;

export function getStickers(force = false): Promise<StickerState | null> {
  const { state, at } = stickerCache.getState();
  if (!force && at !== null && isRecent(at, FRESH_MS)) return Promise.resolve(state);
  if (running) return running;
  const fetching = load().finally(() => {
    if (running === fetching) running = null;
  });
  running = fetching;
  return fetching;
}

async function load(): Promise<StickerState | null> {
  const startedIn = generation;
  const state = await fetchStickers();
  if (generation === startedIn) stickerCache.setState({ state, at: Date.now() });
  // A sticker made or deleted meanwhile is only in the newer state.
  const held = stickerCache.getState();
  return held.at === null ? state : held.state;
}

export function setCachedStickers(state: StickerState | null): void {
  generation += 1;
  stickerCache.setState({ state, at: Date.now() });
}

export function clearStickerCache(): void {
  generation += 1;
  stickerCache.setState(NOTHING);
  running = null;
}

onSessionCleared(clearStickerCache);
