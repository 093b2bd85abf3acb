import { files } from '../device/files';

const CHECK_EVERY_MS = 5000;
const STALLED_AFTER_MS = 60_000;
const TIMED_OUT_AFTER_MS = 300_000;
export const CACHE_SECONDS = 31_536_000;

/** Sends the file to the storage's signed address, and gives up on a transfer that stands still or never ends. */
export async function uploadFileToSignedUrl(
  signedUrl: string,
  localUri: string,
  mimeType: string,
  onProgress?: (share: number) => void,
): Promise<void> {
  const transfer = new AbortController();
  const startedAt = Date.now();
  let lastProgressAt = startedAt;
  let mostSent = 0;

  let watchdog: ReturnType<typeof setInterval> | undefined;
  const givenUp = new Promise<never>((_, reject) => {
    watchdog = setInterval(() => {
      const now = Date.now();
      const timedOut = now - startedAt >= TIMED_OUT_AFTER_MS;
      if (!timedOut && now - lastProgressAt < STALLED_AFTER_MS) return;
      const what = timedOut ? 'timed out' : 'stalled';
      reject(
        new Error(`Photo upload ${what} on this connection. Keep the app open and Livoza will retry automatically.`),
      );
      transfer.abort();
    }, CHECK_EVERY_MS);
  });

  const sending = files
    .put({
      uri: localUri,
      url: signedUrl,
      headers: {
        'Content-Type': mimeType,
        'cache-control': `max-age=${CACHE_SECONDS}, immutable`,
        'x-upsert': 'false',
      },
      signal: transfer.signal,
      onProgress({ bytesSent, totalBytes }) {
        if (transfer.signal.aborted) return;
        if (bytesSent > mostSent) {
          mostSent = bytesSent;
          lastProgressAt = Date.now();
        }
        if (totalBytes > 0) onProgress?.(Math.min(1, Math.max(0, bytesSent / totalBytes)));
      },
    })
    .catch((cause: unknown) => {
      // The system's own words name hosts and sockets; the member may read this on the photo.
      throw new Error('Photo upload was interrupted. Keep the app open and Livoza will retry automatically.', {
        cause,
      });
    });
  try {
    const { status, body } = await Promise.race([sending, givenUp]);
    if (status >= 400) throw new Error(`Signed upload failed: ${body || `HTTP ${status}`}`);
  } finally {
    clearInterval(watchdog);
  }
}
