import { files } from '../device/files';

const STALLED_AFTER_MS = 10_000;

/** Counted over all downloads: one that waits for its turn behind others doesn't stand still. */
let partsArrived = 0;

/** Brings a file to the phone, and gives up once nothing comes any more. */
export async function downloadWatched(url: string, to: string): Promise<void> {
  const transfer = new AbortController();
  let seen = partsArrived;
  const watchdog = setInterval(() => {
    if (partsArrived === seen) transfer.abort();
    seen = partsArrived;
  }, STALLED_AFTER_MS);
  const onProgress = () => {
    partsArrived += 1;
  };
  try {
    await files.download(url, to, { signal: transfer.signal, onProgress });
  } finally {
    clearInterval(watchdog);
  }
}
