import { clearApiCache } from '../services/requests/apiCache';
import { makeSession, playService, reply } from '../services/requests/scriptedService';
import { SessionInvalidatedError } from '../services/session/accountErrors';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { answerCameraQuestion, holdCamera, picturesLeft, shownAlerts } from './scriptedCamera';
import {
  openCamera,
  openSelfieVerification,
  showSelfieVerification,
  takeSelfie,
  type VerificationInputs,
} from './selfieVerification';
import { introductionOf, privacyLinesOf, titleOf } from './verificationTexts';

const MINE = '/verification/me';

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  clearApiCache();
  await saveSession(makeSession('rudo'));
  answerCameraQuestion('granted');
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

async function openVerification(inputs: VerificationInputs, answer: object | number = []) {
  const asked = playService(({ path }) => {
    if (path === MINE) return reply(200, answer);
    return typeof answer === 'number' ? reply(answer) : reply(200, answer);
  });
  const verification = openSelfieVerification(inputs);
  const close = showSelfieVerification(verification);
  await pass();
  return { verification, close, asked, state: () => verification.state.getState() };
}

test.each([
  { name: 'none', records: [], earlier: 'none' },
  { name: 'the last one counts', records: [{ status: 'approved' }, { status: 'pending' }], earlier: 'pending' },
  { name: 'refused', records: [{ status: 'approved' }, { status: 'rejected' }], earlier: 'none' },
  { name: 'approved', records: [{ status: 'approved' }], earlier: 'approved', told: 1 },
  { name: 'a check asks for none', records: [{ status: 'approved' }], mode: { preOnboarding: true }, earlier: 'none' },
])('earlier selfies: $name', async ({ records, mode, earlier, told = 0 }) => {
  const onStatusChanged = jest.fn();
  const { state, asked } = await openVerification({ forced: true, ...mode, onStatusChanged }, records);
  expect([state().earlier, onStatusChanged.mock.calls.length, asked.length]).toEqual([earlier, told, mode ? 0 : 1]);
});

const ACCEPTED = { url: 'https://media/s.jpg', account_face_verified: true };

test.each([
  { name: 'a visible face, although the service does not say so', answer: ACCEPTED, accepted: 1, phase: 'processing' },
  { name: 'no face', answer: { ...ACCEPTED, face_detected: false }, accepted: 0, phase: 'failed' },
  { name: 'a refusal', answer: 500, accepted: 0, phase: 'failed' },
])('a selfie check: $name', async ({ answer, accepted, phase }) => {
  const onPrecheckAccepted = jest.fn();
  const { verification, state, close } = await openVerification({ emailFallback: true, onPrecheckAccepted }, answer);
  await openCamera(verification);
  const camera = await holdCamera();
  void takeSelfie(verification, camera);
  void takeSelfie(verification, camera);
  await pass(4_000);
  expect([state().phase.name, onPrecheckAccepted.mock.calls.length]).toEqual([phase, accepted]);
  expect(picturesLeft()).toEqual([]);
  if (accepted)
    expect(onPrecheckAccepted).toHaveBeenCalledWith(ACCEPTED.url, expect.objectContaining({ url: ACCEPTED.url }));
  close();
});

test('an accepted check never leaves the member before a spinner for good', async () => {
  const { verification, state } = await openVerification({ preOnboarding: true }, ACCEPTED);
  await openCamera(verification);
  await takeSelfie(verification, await holdCamera());
  await pass(6_000);
  expect(state().phase.name).toBe('consent');
});

test('what the caller refuses is shown; nothing is said when the account is being left', async () => {
  const refusals = [new Error('Not now.'), new Error(''), new SessionInvalidatedError('')];
  const onPrecheckAccepted = () => Promise.reject(refusals.shift());
  const { verification, state } = await openVerification({ preOnboarding: true, onPrecheckAccepted }, ACCEPTED);
  const phases = [];
  for (const _ of [1, 2, 3]) {
    await openCamera(verification);
    await takeSelfie(verification, await holdCamera());
    phases.push(state().phase);
  }
  const fallback = 'We could not detect a face. Retake your selfie with your full face inside the guide.';
  expect(phases).toEqual([
    { name: 'failed', message: 'Not now.' },
    { name: 'failed', message: fallback },
    { name: 'processing' },
  ]);
});

test('a gate that has gone hears nothing of its selfie', async () => {
  const onPrecheckAccepted = jest.fn();
  const { verification, close } = await openVerification({ preOnboarding: true, onPrecheckAccepted }, ACCEPTED);
  await openCamera(verification);
  const taken = takeSelfie(verification, await holdCamera());
  close();
  await taken;
  expect(onPrecheckAccepted).not.toHaveBeenCalled();
});

test.each([
  { status: 'approved', approved: true },
  { status: 'queued_for_people', approved: false },
])('a submission ends as $status', async ({ status, approved }) => {
  const onStatusChanged = jest.fn();
  const { verification, state } = await openVerification({ onStatusChanged }, { status });
  await openCamera(verification);
  await takeSelfie(verification, await holdCamera());
  expect(state().phase).toEqual({ name: 'submitted', approved });
  expect(onStatusChanged).toHaveBeenCalledTimes(1);
});

test('a refused camera leaves the member where they were', async () => {
  answerCameraQuestion('denied');
  const { verification, state } = await openVerification({ emailFallback: true });
  await openCamera(verification);
  expect([state().phase.name, shownAlerts()]).toEqual(['consent', ['Camera Required']]);
});

test('a recovery setup before onboarding speaks of the recovery under the title of a check', () => {
  const mode = { forced: true, preOnboarding: true, recoverySetup: true };
  expect([titleOf(mode), introductionOf(mode).subtitle]).toEqual([
    'Selfie Check',
    'Take a bright selfie to finish securing account recovery.',
  ]);
  expect(privacyLinesOf(mode)).toHaveLength(4);
  expect(privacyLinesOf({ emailFallback: true })).toHaveLength(3);
});
