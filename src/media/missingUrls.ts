const MARK_LIFETIME_MS = 15 * 60 * 1000;
const MAX_MARKS = 200;

/** The time until which an address counts as missing; the mark set last is the last entry. */
const marks = new Map<string, number>();

export const isRemoteImageUri = (uri: string): boolean => /^https?:\/\//i.test(uri);

/** Whether an answer says that the image is gone, and not only out of reach for now. */
export const isConfirmedMissingImageStatus = (status: number): boolean => status === 400 || status === 404;

export function isTerminalMissingImageUrl(url: string, now = Date.now()): boolean {
  const expiry = marks.get(url);
  if (expiry === undefined) return false;
  if (expiry > now) return true;
  marks.delete(url);
  return false;
}

export function markTerminalMissingImageUrl(url: string, now = Date.now()): void {
  if (!isRemoteImageUri(url)) return;
  for (const [marked, expiry] of marks) if (expiry <= now) marks.delete(marked);
  marks.delete(url);
  marks.set(url, now + MARK_LIFETIME_MS);
  for (const oldest of marks.keys()) {
    if (marks.size <= MAX_MARKS) break;
    marks.delete(oldest);
  }
}

export const clearTerminalMissingImageUrl = (url: string): void => {
  marks.delete(url);
};
