/*
 * Plays the verification calls against a scripted service, with a faked clock so that minutes of
 * waiting pass at once. Each test scripts the replies, runs a call, and compares its result or
 * error message, and often also the requests that were recorded with their times. The cases cover
 * analysis jobs that are polled, the precheck of a selfie, the time limit of an upload, and the
 * caching of the member's status.
 */
import { writeCacheFile } from '../../device/files.web';
import { setCache } from '../requests/apiCache';
import { makeSession, playService, reply, silence } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';
import {
  getVerificationStatus,
  precheckVerificationSelfie,
  submitVerification,
  submitVerificationSelfie,
  uploadVerificationSelfie,
} from './verificationApi';

/**
 * Has just the shape that counts as a job: a whole-number id, a status, and an address below the
 * path of the analysis jobs. Changing any of these turns the reply into a final one.
 */
const job = { job_id: 8, status: 'queued', status_url: '/verification/analysis-jobs/8' };
const TOO_LONG = 'Selfie analysis is taking longer than expected. Please try again shortly.';
const NOT_COMPLETED = 'Selfie analysis could not be completed. Please try again.';

let selfie: string;

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  await saveSession(makeSession('rudo'));
  selfie = await writeCacheFile('selfies', 'jpg', new Blob(['x']));
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

/**
 * Turns a rejection into its message, so that one comparison serves both outcomes. The catch is
 * attached before the clock moves, otherwise a rejection on the way would go unhandled. The 200
 * seconds exceed the 180 that polling may last.
 */
async function settled<Result>(call: Promise<Result>): Promise<Result | string> {
  const outcome = call.catch((error: Error) => error.message);
  await jest.advanceTimersByTimeAsync(200_000);
  return outcome;
}

const running = { status: 'running' };

// The waits grow by a quarter and are rounded: 750, then 937.5 as 938, then 1172.5 as 1173. An
// error text of blanks counts as none and gives way to the default words.
test.each([
  {
    name: 'done at the third look',
    looks: [running, running, { status: 'completed', result: { status: 'approved' } }],
    gives: { status: 'approved' },
    waits: [750, 938, 1_173],
  },
  { name: 'failed, with words', looks: [{ status: 'failed', error: 'No face detected.' }], gives: 'No face detected.' },
  { name: 'skipped, without any', looks: [{ status: 'skipped', error: '  ' }], gives: NOT_COMPLETED },
  { name: 'no longer known', looks: [404], gives: 'Selfie analysis status could not be loaded' },
])('a selfie that is looked at later: $name', async ({ looks, gives, waits }) => {
  // Counting starts at 1 and the first request gets the job, so the second request takes looks[0].
  // A bare number in the list stands for a reply with that HTTP status.
  const asked = playService((_, count) => {
    const look = count === 1 ? job : looks[count - 2];
    return typeof look === 'number' ? reply(look) : reply(200, look);
  });
  expect(await settled(submitVerification('https://media/s.jpg'))).toEqual(gives);
  expect(asked[0]?.headers).toHaveProperty('Prefer', 'respond-async');
  expect(asked[1]?.path).toBe(job.status_url);
  // Slicing off the first request shifts the index by one, so asked[index] is the request just
  // before the one at hand.
  if (waits) expect(asked.slice(1).map(({ at }, index) => at - (asked[index]?.at ?? 0))).toEqual(waits);
});

test('nobody waits longer than three minutes, and a reply that names another address is no job', async () => {
  // One reply plays both parts: its address makes it a job for the first request, and its status
  // "running" keeps every later look waiting.
  const asked = playService(() => reply(200, { ...job, ...running }));
  const startedAt = Date.now();
  const outcome = submitVerificationSelfie(selfie).catch((error: Error) => [error.message, Date.now() - startedAt]);
  await jest.advanceTimersByTimeAsync(200_000);
  const [message, tookMs] = (await outcome) as [string, number];
  expect(message).toBe(TOO_LONG);
  expect(tookMs).toBeGreaterThanOrEqual(180_000);
  // The limit is tested before each pause, so the last round can overrun it by up to one pause of
  // 2 seconds.
  expect(tookMs).toBeLessThan(182_000);
  expect((asked.at(-1)?.at ?? 0) - (asked.at(-2)?.at ?? 0)).toBe(2_000);

  // An address outside the job path makes the reply final: its own status "queued" comes back and
  // no second request follows.
  const elsewhere = playService(() => reply(200, { ...job, status_url: 'https://elsewhere.example/8' }));
  expect(await settled(submitVerificationSelfie(selfie))).toMatchObject({ status: 'queued' });
  expect(elsewhere).toHaveLength(1);
});

// Flags must be real booleans: the number 1 and the text "true" are both dropped, giving false
// where there is a default and undefined elsewhere. The expected objects may omit such undefined
// fields because toEqual ignores them.
test.each([
  {
    name: 'a whole reply',
    body: { url: 'u', face_detected: true, account_face_verified: 1, username_recovery_setup_completed: false },
    gives: {
      url: 'u',
      faceDetected: true,
      profileVerificationPrechecked: false,
      accountFaceVerified: false,
      usernameRecoverySetupCompleted: false,
    },
  },
  {
    name: 'flags as texts count for nothing',
    body: { url: 'u', face_detected: 'true', username_recovery_setup_completed: 'true', message: 7 },
    gives: { url: 'u', faceDetected: false, profileVerificationPrechecked: false, accountFaceVerified: false },
  },
  { name: 'no address', body: { url: '', face_detected: true }, gives: 'Selfie check failed' },
  {
    name: 'a picture of something else',
    body: { url: 'u', face_detected: false, profile_verification_prechecked: true },
    gives: 'We could not detect a face. Retake your selfie with your full face inside the guide.',
  },
])('a selfie is checked beforehand: $name', async ({ body, gives }) => {
  const asked = playService(() => reply(200, body));
  expect(await settled(precheckVerificationSelfie(selfie))).toEqual(gives);
  const form = asked[0]?.body as FormData;
  expect(form.get('file')).toMatchObject({ name: expect.stringMatching(/^selfie_\d+\.jpg$/) });
});

test('an upload has half a minute in all, however often it is tried', async () => {
  const startedAt = Date.now();
  // Attempts one and two get a 522 and the third is never answered. The failure comes at 30
  // seconds counted from the start, which shows that a retry doesn't get a fresh allowance.
  playService((_, count) => (count < 3 ? reply(522) : silence()));
  const outcome = uploadVerificationSelfie(selfie).catch((error: Error) => [error.message, Date.now() - startedAt]);
  await jest.advanceTimersByTimeAsync(60_000);
  expect(await outcome).toEqual(['The request timed out. Check your connection and try again.', 30_000]);
});

test('a passing fault is not kept as the word that the member is unverified', async () => {
  playService(() => reply(500));
  await expect(getVerificationStatus()).resolves.toEqual([]);
  playService(() => reply(200, '<html>'));
  await expect(getVerificationStatus()).resolves.toEqual([]);
  // The null entry is left out of the list while its neighbours survive. The second call adds no
  // request because the cache answers it; passing true goes past the cache.
  const asked = playService(() => reply(200, [{ status: 'rejected' }, null, { status: 'approved' }]));
  const records = [{ status: 'rejected' }, { status: 'approved' }];
  await expect(getVerificationStatus()).resolves.toEqual(records);
  await expect(getVerificationStatus()).resolves.toEqual(records);
  expect(asked).toHaveLength(1);
  await getVerificationStatus(true);
  expect(asked).toHaveLength(2);

  // Plants an old status in the cache; the submission must drop it, or the last call would still
  // give "pending".
  setCache('/verification/me', [{ status: 'pending' }]);
  playService(() => reply(200, { status: 'approved' }));
  await submitVerification('https://media/s.jpg');
  playService(() => reply(200, records));
  await expect(getVerificationStatus()).resolves.toEqual(records);
});
