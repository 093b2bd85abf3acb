import { putWatched, TransferGivenUp } from '../media/watchedPut';
import { pause } from '../services/pause';
import { ApiError } from '../services/requests/apiErrors';
import { recordOf, text, textOrNumber } from '../services/requests/replyShapes';
import { askAboutSong, cancelSongUpload, getSongUpload, SONG_UNREACHABLE, uploadPath } from './songClient';
import { SONG_MAX_UPLOAD_BYTES, type SongUpload, songUpload } from './songRecords';

const TRANSFER_LIMIT_MS = 480_000;
const FINALIZE_TRIES = 5;
const FINALIZE_PAUSE_MS = 1500;
const ANALYSIS_LIMIT_MS = 120_000;
const QUICK_POLLS = 5;
const QUICK_POLL_MS = 1000;
const SLOW_POLL_MS = 2500;

/** The message of an upload that the member gave up; never shown. */
export const SONG_UPLOAD_CANCELLED = 'cancelled';

interface SongFile {
  uri: string;
  mimeType: string;
  name: string | null;
  /** In bytes. */
  size: number | null;
}

/** "reading" while the service looks at the file. */
export interface SongUploadProgress {
  phase: 'uploading' | 'reading';
  /** How much is done, from 0 to 1. */
  fraction: number;
}

interface UploadWatcher {
  onProgress?: (progress: SongUploadProgress) => void;
  isCancelled?: () => boolean;
}

const newUpload = recordOf({ upload_id: textOrNumber, upload_url: text });

/** Asked before the file is copied or anything is sent. */
export function requireSongSize(bytes: number | null): void {
  if (bytes !== null && bytes > SONG_MAX_UPLOAD_BYTES) {
    throw new Error('That file is too big. Songs can be up to 20 MB.');
  }
}

/**
 * Sends a song and waits until the service has read it. Whoever gives it up, or loses the connection during the
 * transfer, leaves nothing at the service.
 */
export async function uploadSongFile(file: SongFile, watcher: UploadWatcher = {}): Promise<SongUpload> {
  const { onProgress, isCancelled = () => false } = watcher;
  const { upload_id: uploadId, upload_url: url } = await askAboutSong('/uploads', {
    method: 'POST',
    body: { mime_type: file.mimeType, size_bytes: file.size ?? undefined, file_name: file.name ?? undefined },
    read: newUpload,
    fallback: "We couldn't start your song upload. Please try again.",
  });

  const stopIfCancelled = () => {
    if (isCancelled()) throw new Error(SONG_UPLOAD_CANCELLED);
  };
  let hasArrived = false;
  try {
    stopIfCancelled();
    onProgress?.({ phase: 'uploading', fraction: 0 });
    await sendFile(file, url, {
      isCancelled,
      onShare: (fraction) => onProgress?.({ phase: 'uploading', fraction }),
    });
    hasArrived = true;
    stopIfCancelled();
    onProgress?.({ phase: 'reading', fraction: 0 });
    const arrived = await finalize(uploadId, stopIfCancelled);
    stopIfCancelled();
    return await waitForAnalysis(arrived, {
      stopIfCancelled,
      onPoll: (polls) => onProgress?.({ phase: 'reading', fraction: Math.min(0.95, polls / 12) }),
    });
  } catch (error) {
    // Also when the request that ran while the member gave up has failed by itself.
    if (isCancelled() || !hasArrived) void cancelSongUpload(uploadId);
    throw error;
  }
}

async function sendFile(
  { uri, mimeType }: SongFile,
  url: string,
  watcher: { isCancelled: () => boolean; onShare: (share: number) => void },
): Promise<void> {
  try {
    const headers = { 'Content-Type': mimeType };
    const { status } = await putWatched({ uri, url, headers, totalLimitMs: TRANSFER_LIMIT_MS, ...watcher });
    if (status >= 400) throw new ApiError("Your song didn't upload. Please try again.", status);
  } catch (error) {
    if (watcher.isCancelled()) throw new Error(SONG_UPLOAD_CANCELLED);
    if (error instanceof ApiError) throw error;
    // The system's own words name hosts and sockets.
    const isGivenUp = error instanceof TransferGivenUp;
    throw new Error(isGivenUp ? 'Your song upload stopped on this connection. Please try again.' : SONG_UNREACHABLE);
  }
}

/** The storage may need a moment until it shows the file to the service. */
async function finalize(uploadId: SongUpload['upload_id'], stopIfCancelled: () => void): Promise<SongUpload> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await askAboutSong(`${uploadPath(uploadId)}/finalize`, {
        method: 'POST',
        read: songUpload,
        fallback: "We couldn't finish your song upload. Please try again.",
      });
    } catch (error) {
      const isTooEarly = error instanceof ApiError && error.status === 409;
      if (!isTooEarly || attempt >= FINALIZE_TRIES) throw error;
    }
    await pause(FINALIZE_PAUSE_MS);
    stopIfCancelled();
  }
}

async function waitForAnalysis(
  arrived: SongUpload,
  { stopIfCancelled, onPoll }: { stopIfCancelled: () => void; onPoll: (polls: number) => void },
): Promise<SongUpload> {
  const deadline = Date.now() + ANALYSIS_LIMIT_MS;
  let upload = arrived;
  for (let polls = 0; upload.status === 'analysing' && Date.now() < deadline; ) {
    await pause(polls < QUICK_POLLS ? QUICK_POLL_MS : SLOW_POLL_MS);
    stopIfCancelled();
    polls += 1;
    onPoll(polls);
    upload = await getSongUpload(upload.upload_id);
    stopIfCancelled();
  }
  if (upload.status === 'analysing') {
    throw new Error('Your song is taking longer than usual to read. Please try again in a minute.');
  }
  if (upload.status !== 'ready') {
    throw new Error(upload.error_message || "We couldn't read that file as a song. Try an MP3 or M4A file.");
  }
  return upload;
}
