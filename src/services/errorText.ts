/**
 * Recognises operational wording by trimming and lowercasing a message and dropping its closing
 * dots and exclamation marks, then matching it whole or by fragment.
 */
const RAW_TEXTS = new Set([
  'internal server error',
  'server error',
  'request failed (500)',
  'http 500',
  '500 internal server error',
]);
const RAW_PARTS = ['database unavailable', 'database_url', 'check api url'];

/** Words of a machine, never shown to a member. */
export function isRawOperationalErrorMessage(message: string): boolean {
  const text = message
    .trim()
    .toLowerCase()
    .replace(/[.!]+$/, '');
  return RAW_TEXTS.has(text) || RAW_PARTS.some((part) => text.includes(part));
}
