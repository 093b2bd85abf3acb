import { appendFile } from '../device/formFile';
import type { PreparedImage } from '../media/imageOptimiser';
import { type JsonRecord, parseJsonRecord } from '../services/jsonRecord';
import { pause } from '../services/pause';
import { type AccessRequest, askForAccess } from './accessRequest';

const UPLOAD_LIMIT_MS = 60_000;
const POLL_EVERY_MS = 1_000;
const POLL_LIMIT_MS = 60_000;

const TOO_LONG = 'The selfie check is taking longer than expected. Please try again.';

export interface RecoveryDetails {
  username: string;
  contact: string;
  phrase: string;
}

type RecoveryOutcome = { kind: 'matched'; token: string } | { kind: 'refused'; message: string };

async function askForStatus(path: string, request: AccessRequest, refusal: string): Promise<JsonRecord> {
  const response = await askForAccess(path, request, refusal);
  return parseJsonRecord(await response.text()) ?? {};
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Asks whether the selfie shows the member whom the details name. */
export async function checkRecoverySelfie(
  { username, contact, phrase }: RecoveryDetails,
  selfie: PreparedImage,
  abort: AbortController,
): Promise<RecoveryOutcome> {
  const body = new FormData();
  body.append('username', username);
  body.append('contact', contact);
  body.append('recovery_phrase', phrase);
  const name = `username_recovery_${Date.now()}.jpg`;
  await appendFile(body, 'selfie', { uri: selfie.uri, name, type: selfie.mimeType });
  const first = await askForStatus(
    '/auth/username/recovery-selfie',
    { method: 'POST', headers: { Prefer: 'respond-async' }, body, signal: abort.signal, timeoutMs: UPLOAD_LIMIT_MS },
    'Selfie recovery failed',
  );
  const last = first.status === 'processing' ? await pollUsernameRecoverySelfie(first, abort) : first;
  const token = last.status === 'selfie_matched' && textOf(last.recovery_token);
  if (token) return { kind: 'matched', token };
  const message =
    textOf(last.message) ||
    'We could not match those details to a username account. Check your username, recovery contact and recovery phrase, then try again.';
  return { kind: 'refused', message };
}

/** Gives the final reply. Whoever aborts ends the waiting; so does the time limit, also for a request that hangs. */
export async function pollUsernameRecoverySelfie(
  started: JsonRecord,
  abort = new AbortController(),
): Promise<JsonRecord> {
  const token = textOf(started.operation_token);
  const path = textOf(started.status_url);
  // The token opens the account: it goes to the service's own address and nowhere else.
  if (!token || !path.startsWith('/auth/')) {
    throw new Error('Recovery started without a valid status. Please try again.');
  }
  const deadline = Date.now() + POLL_LIMIT_MS;
  const timer = setTimeout(() => abort.abort(), POLL_LIMIT_MS);
  const question = { headers: { 'X-Recovery-Operation-Token': token }, signal: abort.signal };
  try {
    while (Date.now() < deadline) {
      await pause(POLL_EVERY_MS);
      const reply = await askForStatus(path, question, 'Unable to check selfie recovery').catch((error: unknown) => {
        throw abort.signal.aborted ? new Error(TOO_LONG) : error;
      });
      if (reply.status === 'retry_required') {
        throw new Error(textOf(reply.message) || 'We could not verify that selfie. Please retake it.');
      }
      if (reply.status !== 'processing') return reply;
    }
    throw new Error(TOO_LONG);
  } finally {
    clearTimeout(timer);
  }
}
