import { makeSession, makeToken, playService, reply, silence } from '../services/requests/scriptedService';
import { clearSession, getSessionRaw, saveSession } from '../services/session/sessionStore';
import {
  handleBack,
  handleResetPassword,
  handleSendCode,
  handleVerifyCode,
  openForgotPassword,
  openUsernameRecoveryCamera,
  readForgotPasswordParams,
  setCode,
  setFields,
  submitUsernameRecoverySelfie,
} from './forgotPassword';
import { answerCameraQuestion, holdCamera, picturesLeft, shownAlerts } from './scriptedCamera';

const EMAIL = 'chipo@mail.example';
const PASSWORD = 'Sunrise-2026';
const SELFIE = '/auth/username/recovery-selfie';
const STATUS = `${SELFIE}/7`;
const PROCESSING = { status: 'processing', operation_token: 'op', status_url: STATUS };

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  answerCameraQuestion('granted');
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

const bodyOf = (call: { body: RequestInit['body'] } | undefined) => JSON.parse(String(call?.body));
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

test.each([
  { params: undefined, gives: ['reset_password', ''] },
  { params: { mode: 'other', prefillEmail: 7 }, gives: ['reset_password', ''] },
  { params: { mode: 'set_password', prefillEmail: ' Chipo@Mail.example ' }, gives: ['set_password', EMAIL] },
])('the route opens it with $params', ({ params, gives }) => {
  expect(Object.values(readForgotPasswordParams(params))).toEqual(gives);
});

async function toNewPassword(mode: 'reset_password' | 'set_password') {
  const flow = openForgotPassword(mode, EMAIL);
  await handleSendCode(flow);
  setCode(flow, '123 45');
  await handleVerifyCode(flow);
  expect(flow.state.getState().step.name).toBe('verify');
  setCode(flow, '123 456');
  await handleVerifyCode(flow);
  setFields(flow, { newPassword: PASSWORD, confirmation: PASSWORD });
  return flow;
}

test('a password is reset by a code, and the way back keeps what was typed', async () => {
  const asked = playService(() => new Response('not json'));
  const flow = await toNewPassword('reset_password');
  const { getState } = flow.state;
  setFields(flow, { newPassword: 'abc', confirmation: 'abc' });
  await handleResetPassword(flow);
  expect(getState().error).toContain('Password must be at least 8 characters');

  const steps = [1, 2, 3].map(() => [handleBack(flow), getState().step.name, getState().fields.code]);
  expect(steps).toEqual([
    [true, 'verify', '123456'],
    [true, 'request', '123456'],
    [false, 'request', '123456'],
  ]);
  await handleSendCode(flow);
  setCode(flow, '654321');
  await handleVerifyCode(flow);
  setFields(flow, { newPassword: PASSWORD, confirmation: `${PASSWORD} ` });
  await handleResetPassword(flow);
  expect(getState().step.name).toBe('password');
  setFields(flow, { confirmation: PASSWORD });
  await handleResetPassword(flow);
  expect(getState().step.name).toBe('done');
  expect(asked.map(({ path }) => path.replace('/auth/', ''))).toEqual([
    ...['forgot-password', 'verify-reset-code'],
    ...['forgot-password', 'verify-reset-code', 'reset-password'],
  ]);
  expect(bodyOf(asked.at(-1))).toEqual({ email: EMAIL, code: '654321', new_password: PASSWORD });
});

test('a reset whose answer got lost is done as soon as the new password is known to let the member in', async () => {
  let isNetworkLost = false;
  const asked = playService(({ path }) => {
    if (isNetworkLost)
      return path === '/auth/login' ? Promise.reject(new TypeError('Network request failed')) : reply(502);
    // The code works once.
    return path === '/auth/reset-password'
      ? reply(400, { detail: 'Invalid or expired code.' })
      : reply(200, { access_token: makeToken(), refresh_token: 'refresh' });
  });
  const flow = await toNewPassword('reset_password');
  isNetworkLost = true;
  await handleResetPassword(flow);
  expect(flow.state.getState().error).toContain('Cannot reach Livoza right now.');
  isNetworkLost = false;
  await handleResetPassword(flow);
  expect(flow.state.getState().step.name).toBe('done');
  expect(asked.slice(-3).map(({ path }) => path)).toEqual(['/auth/reset-password', '/auth/login', '/auth/logout']);
});

test('a refusal keeps the step; an answer for a step that was left moves nobody', async () => {
  const flow = openForgotPassword('reset_password', EMAIL);
  const { getState } = flow.state;
  playService(() => reply(400, { detail: 'Network request failed' }));
  await handleSendCode(flow);
  expect(getState()).toMatchObject({
    step: { name: 'request' },
    busy: false,
    error: "We couldn't send the reset code. Check your connection and try again.",
  });
  playService(async ({ path }) => {
    if (path.includes('verify')) await new Promise((resolve) => setTimeout(resolve, 500));
    return reply(200);
  });
  await handleSendCode(flow);
  setCode(flow, '123456');
  void handleVerifyCode(flow);
  handleBack(flow);
  await pass(1_000);
  expect(getState()).toMatchObject({ step: { name: 'request' }, busy: false, error: '' });
});

test.each([
  { name: 'its own new tokens', subject: '1', adopted: true },
  { name: "another account's", subject: '2', adopted: false },
])('a phone that adds a password stays signed in with $name', async ({ subject, adopted }) => {
  await saveSession({ ...makeSession(EMAIL), deviceId: 'phone-1' });
  const accessToken = makeToken(3600, subject);
  const asked = playService(({ path }) =>
    reply(200, path.endsWith('/reset-password') ? { access_token: accessToken, refresh_token: 'refresh-2' } : {}),
  );
  const flow = await toNewPassword('set_password');
  await handleResetPassword(flow);
  expect(flow.state.getState().step.name).toBe('done');
  expect(bodyOf(asked.find(({ path }) => path.endsWith('/reset-password')))).toHaveProperty('device_id', 'phone-1');
  expect((await getSessionRaw())?.accessToken === accessToken).toBe(adopted);
  // The settings offer to add one until they hear otherwise.
  await pass();
  expect(asked.at(-1)?.path).toBe('/profiles/me/status-bundle');
});

async function toCamera() {
  const flow = openForgotPassword('username_recovery');
  setFields(flow, { username: ' Rudo_M ', contact: ' 077 123 ', phrase: '  ' });
  await openUsernameRecoveryCamera(flow);
  expect(flow.state.getState().step.name).toBe('request');
  setFields(flow, { phrase: ' Jacaranda ' });
  await openUsernameRecoveryCamera(flow);
  return flow;
}

const TOO_LONG = 'The selfie check is taking longer than expected. Please try again.';
const NO_STATUS = 'Recovery started without a valid status. Please try again.';
const OFFLINE = "We couldn't complete the selfie check. Check your connection and try again.";

test.each([
  { name: 'matched at once', answers: [{ status: 'selfie_matched', recovery_token: 't' }], step: 'password' },
  {
    name: 'matched later',
    answers: [PROCESSING, PROCESSING, { status: 'selfie_matched', recovery_token: 't' }],
    step: 'password',
  },
  {
    name: 'matched without a token',
    answers: [PROCESSING, { status: 'selfie_matched', recovery_token: '' }],
    step: 'manual_review',
  },
  {
    name: 'a first word that asks for a retry is final',
    answers: [{ status: 'retry_required' }],
    step: 'manual_review',
  },
  { name: 'a later one is not', answers: [PROCESSING, { status: 'retry_required' }], step: 'camera' },
  { name: 'no face', answers: [400, { detail: 'NO FACE DETECTED' }], step: 'camera' },
  {
    name: 'a status elsewhere',
    answers: [{ ...PROCESSING, status_url: 'https://x.example/auth/' }],
    step: 'request',
    error: NO_STATUS,
  },
  { name: 'a service that never ends', answers: [PROCESSING], step: 'request', error: TOO_LONG },
  { name: 'a status request that hangs', answers: [PROCESSING, 'silence'], step: 'request', error: TOO_LONG },
  { name: 'no network on the way', answers: [PROCESSING, 'offline'], step: 'request', error: OFFLINE },
])('a selfie for a user name: $name', async ({ answers, step, error = '' }) => {
  const flow = await toCamera();
  const asked = playService((_, count) => {
    const answer = answers[Math.min(count, answers.length) - 1];
    if (answer === 'silence') return silence();
    if (answer === 'offline') throw new TypeError('Failed to fetch');
    return answer === 400 ? reply(400, answers[1]) : reply(200, answer);
  });
  const camera = await holdCamera();
  void submitUsernameRecoverySelfie(flow, camera);
  void submitUsernameRecoverySelfie(flow, camera);
  await pass(60_000);
  expect(flow.state.getState()).toMatchObject({ step: { name: step }, error, busy: false });
  expect(asked.filter(({ method }) => method === 'POST')).toHaveLength(1);
  expect(asked.length).toBeLessThanOrEqual(61);
  expect(picturesLeft()).toEqual([]);
  const form = asked[0]?.body as FormData;
  expect([...form.keys()]).toEqual(['username', 'contact', 'recovery_phrase', 'selfie']);
  expect([form.get('username'), form.get('contact'), form.get('recovery_phrase')]).toEqual([
    'rudo_m',
    '077 123',
    'Jacaranda',
  ]);
  if (asked[1]) expect(asked[1].headers).toEqual({ 'Cache-Control': 'no-store', 'X-Recovery-Operation-Token': 'op' });
});

test('whoever goes back from the check is free at once, and the token of a match is gone with the way back', async () => {
  const flow = await toCamera();
  const { getState } = flow.state;
  playService(() => silence());
  void submitUsernameRecoverySelfie(flow, await holdCamera());
  expect([handleBack(flow), getState().step.name]).toEqual([true, 'camera']);
  await pass(100);
  expect(getState().step.name).toBe('processing');
  handleBack(flow);
  await pass();
  expect(getState()).toMatchObject({ step: { name: 'request' }, busy: false, error: '' });

  const asked = playService(() => reply(200, { status: 'selfie_matched', recovery_token: 't' }));
  await openUsernameRecoveryCamera(flow);
  await submitUsernameRecoverySelfie(flow, await holdCamera());
  setFields(flow, { newPassword: PASSWORD, confirmation: PASSWORD });
  await handleResetPassword(flow);
  expect(bodyOf(asked[1])).toEqual({ username: 'rudo_m', recovery_token: 't', new_password: PASSWORD });
  expect(getState().step.name).toBe('done');
});

test('a camera that is refused stays closed, and the member reads why it is needed', async () => {
  answerCameraQuestion('denied');
  const flow = await toCamera();
  expect([flow.state.getState().step.name, shownAlerts()]).toEqual(['request', ['Camera required']]);
});
