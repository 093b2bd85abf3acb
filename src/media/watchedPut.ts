import { files } from '../device/files';
import type { FileUpload } from '../device/fileTypes';

const CHECK_EVERY_MS = 5000;
const STALLED_AFTER_MS = 60_000;

type GivenUpReason = 'stalled' | 'timedOut' | 'cancelled';

export class TransferGivenUp extends Error {
  readonly reason: GivenUpReason;

  constructor(reason: GivenUpReason) {
    super(reason);
    this.reason = reason;
  }
}

interface WatchedPut extends Pick<FileUpload, 'uri' | 'url' | 'headers'> {
  totalLimitMs: number;
  /** Hears which share of the file has been sent. */
  onShare?: (share: number) => void;
  isCancelled?: () => boolean;
}

/** Sends a file, and gives up on a transfer that stands still, never ends or is no longer wanted. */
export async function putWatched({ totalLimitMs, onShare, isCancelled, ...upload }: WatchedPut) {
  const transfer = new AbortController();
  const startedAt = Date.now();
  let lastProgressAt = startedAt;
  let mostSent = 0;

  const findReason = (): GivenUpReason | null => {
    const now = Date.now();
    if (isCancelled?.()) return 'cancelled';
    if (now - startedAt >= totalLimitMs) return 'timedOut';
    return now - lastProgressAt >= STALLED_AFTER_MS ? 'stalled' : null;
  };
  let watchdog: ReturnType<typeof setInterval> | undefined;
  const givenUp = new Promise<never>((_, reject) => {
    watchdog = setInterval(() => {
      const reason = findReason();
      if (!reason) return;
      // Before the transfer ends with words of its own.
      reject(new TransferGivenUp(reason));
      transfer.abort();
    }, CHECK_EVERY_MS);
  });
  const sending = files.put({
    ...upload,
    signal: transfer.signal,
    onProgress({ bytesSent, totalBytes }) {
      if (transfer.signal.aborted) return;
      if (bytesSent > mostSent) {
        mostSent = bytesSent;
        lastProgressAt = Date.now();
      }
      if (totalBytes > 0) onShare?.(Math.min(1, Math.max(0, bytesSent / totalBytes)));
    },
  });
  try {
    return await Promise.race([sending, givenUp]);
  } finally {
    clearInterval(watchdog);
  }
}
