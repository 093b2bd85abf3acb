import { putWatched, TransferGivenUp } from './watchedPut';

const TOTAL_LIMIT_MS = 300_000;
export const CACHE_SECONDS = 31_536_000;

const KEEP_OPEN = 'Keep the app open and Livoza will retry automatically.';

/** Sends the file to the storage's signed address. */
export async function uploadFileToSignedUrl(
  signedUrl: string,
  localUri: string,
  mimeType: string,
  onProgress?: (share: number) => void,
): Promise<void> {
  const { status, body } = await putWatched({
    uri: localUri,
    url: signedUrl,
    headers: {
      'Content-Type': mimeType,
      'cache-control': `max-age=${CACHE_SECONDS}, immutable`,
      'x-upsert': 'false',
    },
    totalLimitMs: TOTAL_LIMIT_MS,
    onShare: onProgress,
  }).catch((cause: unknown) => {
    if (cause instanceof TransferGivenUp) {
      const what = cause.reason === 'timedOut' ? 'timed out' : 'stalled';
      throw new Error(`Photo upload ${what} on this connection. ${KEEP_OPEN}`);
    }
    // The system's own words name hosts and sockets; the member may read this on the photo.
    throw new Error(`Photo upload was interrupted. ${KEEP_OPEN}`, { cause });
  });
  if (status >= 400) throw new Error(`Signed upload failed: ${body || `HTTP ${status}`}`);
}
