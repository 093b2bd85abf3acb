import { getProfileOptions } from '../answers/profileOptions';
import type { FrontCameraHandle } from '../device/cameraTypes';
import { playService, reply, silence } from '../services/requests/scriptedService';
import {
  handleSendCode,
  openForgotPassword,
  openUsernameRecoveryCamera,
  setFields,
  submitUsernameRecoverySelfie,
} from './forgotPassword';
import { answerCameraQuestion, holdCamera } from './scriptedCamera';
import { exchangeSocialToken } from './socialAuth';

const TIMED_OUT = 'The request timed out. Check your connection and try again.';

beforeEach(() => jest.useFakeTimers());

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

/** The reply begins, and never ends by itself. */
const playHalfReplies = () =>
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (_, init) => {
    const start = (body: ReadableStreamDefaultController) =>
      init?.signal?.addEventListener('abort', () => body.error(new Error('Aborted')));
    return new Response(new ReadableStream({ start }));
  });

async function sendResetCode() {
  const flow = openForgotPassword('reset_password', 'chipo@mail.example');
  await handleSendCode(flow);
  const { busy, error, step } = flow.state.getState();
  return busy ? 'busy' : error || step.name;
}

async function checkRecoverySelfie(camera: FrontCameraHandle) {
  answerCameraQuestion('granted');
  const flow = openForgotPassword('username_recovery');
  setFields(flow, { username: 'rudo_m', contact: '077', phrase: 'Jacaranda' });
  await openUsernameRecoveryCamera(flow);
  await submitUsernameRecoverySelfie(flow, camera);
  const { busy, error, step } = flow.state.getState();
  return busy ? 'busy' : error || step.name;
}

const signInByGoogle = () =>
  exchangeSocialToken({ provider: 'google', idToken: 'token', email: 'chipo@mail.example' }).then(
    ({ email }) => email,
    (error: Error) => error.message,
  );

const loadOptions = async () => ((await getProfileOptions()).gender.length > 0 ? 'options' : 'none');

const TOKENS = { access_token: 'a', refresh_token: 'r' };
const MATCH = { status: 'selfie_matched', recovery_token: 't' };

test.each([
  { name: 'Google sign-in', ask: signInByGoogle, seconds: 30, answer: TOKENS, next: 'chipo@mail.example' },
  { name: 'a reset code', ask: sendResetCode, seconds: 30, answer: {}, next: 'verify' },
  { name: 'a recovery selfie', ask: checkRecoverySelfie, seconds: 60, answer: MATCH, next: 'password' },
  { name: 'the options', ask: loadOptions, seconds: 30, answer: {}, says: 'options', next: 'options' },
])(
  'a connection that stalls gives the way in back: $name',
  async ({ ask, seconds, answer, says = TIMED_OUT, next }) => {
    for (const stall of [() => playService(silence), playHalfReplies]) {
      stall();
      const camera = await holdCamera();
      const outcome = jest.fn();
      void ask(camera).then(outcome);
      await jest.advanceTimersByTimeAsync(seconds * 1000 - 1);
      expect(outcome).not.toHaveBeenCalled();
      await jest.advanceTimersByTimeAsync(1_000);
      expect(outcome).toHaveBeenCalledWith(says);
    }
    playService(() => reply(200, answer));
    expect(await ask(await holdCamera())).toBe(next);
  },
);
