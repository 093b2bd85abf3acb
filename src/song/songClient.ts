/*
 * Talks to the service about the member's song and uploads. Requests whose answer matters run
 * through askAboutSong, which adds the common path, passes on the reader for the reply and turns
 * lost connections into one sentence fit to show. Cancelling an upload goes through tellService
 * instead: nobody sees its errors, so it tries again by itself when the network returns.
 */
import { onBackOnline } from '../device/backOnline';
import { ApiError, getRawDetail } from '../services/requests/apiErrors';
import { getErrorMessage } from '../services/requests/errorText';
import type { Reader } from '../services/requests/replyShapes';
import { askService, type ServiceCall, tellService } from '../services/requests/serviceCalls';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { whileSameMember } from '../services/session/sameMember';
import { type MySong, mySong, type SongUpload, songUpload } from './songRecords';

export const SONG_UNREACHABLE = "We couldn't reach Livoza. Check your connection and try again.";
/**
 * Compared with the message in lower case, so new entries must be in lower case too: "Network
 * request failed" matches the first.
 */
const TRANSPORT_WORDS = ['network request failed', 'failed to fetch', 'load failed', 'timed out', 'aborted'];

/** The words of the system for a lost connection become ours; all others can be shown as they are. */
function friendlyError(error: unknown): Error {
  // These pass through unchanged, since callers look at them: refreshMySong recognises a 404 by
  // the ApiError's status.
  if (error instanceof ApiError || isAccountUnavailableError(error)) return error as Error;
  const message = getErrorMessage(error);
  const words = message.toLowerCase();
  const isTransport = !words || TRANSPORT_WORDS.some((part) => words.includes(part));
  return new Error(isTransport ? SONG_UNREACHABLE : message);
}

interface SongCall<Reply> extends Pick<ServiceCall, 'method' | 'body'> {
  fallback: string;
  read: Reader<Reply>;
}

export async function askAboutSong<Reply>(path: string, { fallback, ...call }: SongCall<Reply>): Promise<Reply> {
  const failure = { fallback, words: async (response: Response) => (await getRawDetail(response)).trim() };
  try {
    // The await is needed: a promise returned without it would reject outside this try, and
    // friendlyError would never see the error.
    return await askService(`/profiles/me/song${path}`, { ...call, failure });
  } catch (error) {
    throw friendlyError(error);
  }
}

export const uploadPath = (uploadId: SongUpload['upload_id']): string =>
  `/uploads/${encodeURIComponent(String(uploadId))}`;

export const getMySong = (): Promise<MySong> =>
  askAboutSong('', { read: mySong, fallback: "We couldn't load your song. Please try again." });

/**
 * The start is sent as a whole number, never below zero: 1234.6 becomes 1235, and -20 becomes 0.
 */
export const saveMySong = (uploadId: SongUpload['upload_id'], startMs: number): Promise<MySong> =>
  askAboutSong('', {
    method: 'PUT',
    body: { upload_id: uploadId, start_ms: Math.max(0, Math.round(startMs)) },
    read: mySong,
    fallback: "We couldn't save your song. Please try again.",
  });

export const removeMySong = (): Promise<MySong> =>
  askAboutSong('', {
    method: 'DELETE',
    read: mySong,
    fallback: "We couldn't remove your song. Please try again.",
  });

export const dismissMyPendingSong = (): Promise<MySong> =>
  askAboutSong('/pending', {
    method: 'DELETE',
    read: mySong,
    fallback: "We couldn't remove that song. Please try again.",
  });

export const getSongUpload = (uploadId: SongUpload['upload_id']): Promise<SongUpload> =>
  askAboutSong(uploadPath(uploadId), {
    read: songUpload,
    fallback: "We couldn't check your song. Please try again.",
  });

/** Nobody waits for it, and it never rejects. Without a network the service hears of it once there is one. */
export async function cancelSongUpload(uploadId: SongUpload['upload_id']): Promise<void> {
  // Taken before the request, so that the later check is about the member who cancelled, not
  // whoever is signed in by then.
  const isSame = whileSameMember();
  try {
    await tellService(`/profiles/me/song${uploadPath(uploadId)}`, {
      method: 'DELETE',
      failure: { fallback: "We couldn't cancel that upload." },
    });
  } catch (error) {
    // An ApiError means the service did answer, so there is no second try.
    if (error instanceof ApiError) return;
    // Unsubscribing first limits each listener to one retry; if that gets no answer either, the
    // new call sets up its own.
    const stop = onBackOnline(() => {
      stop();
      if (isSame()) void cancelSongUpload(uploadId);
    });
  }
}
