import { makeSession, playService, reply, silence } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import {
  closeChangeForm,
  type EmailGateInputs,
  handleBack,
  handleChangeEmail,
  handleResend,
  handleSupportReview,
  handleVerify,
  openChangeForm,
  openEmailGate,
  openSelfie,
  setCode,
  setNewEmail,
  showCode,
  showEmailGate,
} from './emailGate';
import { viewEmailVerification } from './emailVerificationRules';

const STATUS = '/auth/me/email-verification-status';
const VERIFY = '/auth/verify-email';
const RESEND = '/auth/resend-verification';
const CHANGE = '/auth/me/change-email';
const UNVERIFIED = { account_verified: false };

type Answer = object | number | Promise<Response> | (() => Promise<Response>);

let answers: Record<string, Answer>;
let asked: ReturnType<typeof playService>;

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  await saveSession(makeSession('chipo@mail.example'));
  answers = { [STATUS]: UNVERIFIED };
  asked = playService(({ path }) => {
    const answer = answers[path] ?? 404;
    if (typeof answer === 'function') return answer();
    if (answer instanceof Promise) return answer;
    return typeof answer === 'number' ? reply(answer) : reply(200, answer);
  });
});

const closings: (() => void)[] = [];

afterEach(() => {
  for (const close of closings.splice(0)) close();
  jest.restoreAllMocks();
  jest.useRealTimers();
});

const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
const callsOf = (path: string) => asked.filter((call) => call.path === path);

async function openGate(given: Partial<EmailGateInputs> = {}) {
  const heard: string[] = [];
  const inputs: EmailGateInputs = {
    email: 'Chipo@mail.example',
    onVerified: (method) => heard.push(method),
    onEmailChanged: (email) => void heard.push(`now ${email}`),
    onUseFaceFallback: () => heard.push('selfie'),
    onBackToSignIn: () => heard.push('sign in'),
    ...given,
  };
  const gate = openEmailGate(inputs);
  const close = showEmailGate(gate);
  closings.push(close);
  await pass();
  const state = () => gate.state.getState();
  const view = () => viewEmailVerification({ ...state(), email: inputs.email, canUseSelfie: true });
  return { gate, close, heard, state, view };
}

test.each([
  { name: 'by phone', status: { account_verified: true, email_verified: false, phone_verified: true }, says: 'phone' },
  { name: 'by Support or a selfie', status: { account_verified: true }, says: 'face' },
  { name: 'known only to the profile', status: 500, profile: { account_verified: true }, says: 'face' },
])('a member who was verified elsewhere comes through: $name', async ({ status, profile, says }) => {
  const { heard } = await openGate();
  answers[STATUS] = status;
  answers['/profiles/me'] = profile ?? 404;
  await pass(14_900);
  expect(heard).toEqual([]);
  await pass(30_000);
  expect(heard).toEqual([says]);
});

test('the shell hears the good news once, from whichever request brings it first, and never from a closed gate', async () => {
  const { gate, heard, state, close } = await openGate();
  setCode(gate, '48-29 13 77');
  expect(state().code).toBe('482913');
  const late = (body: object, ms: number) => () =>
    new Promise<Response>((resolve) => setTimeout(() => resolve(reply(200, body)), ms));
  answers[VERIFY] = late({}, 300);
  answers[RESEND] = late({ status: 'already_verified' }, 200);
  answers[STATUS] = { account_verified: true, email_verified: true };
  void handleVerify(gate);
  void handleVerify(gate);
  void handleResend(gate);
  await pass(20_000);
  expect([heard, state().cooldown, callsOf(VERIFY).length]).toEqual([['email'], 0, 1]);
  expect(JSON.parse(String(callsOf(VERIFY)[0]?.body))).toEqual({ email: 'chipo@mail.example', code: '482913' });

  close();
  answers[STATUS] = UNVERIFIED;
  const second = await openGate();
  setCode(second.gate, '111111');
  void handleVerify(second.gate);
  answers[RESEND] = late({ status: 'sent' }, 200);
  void handleResend(second.gate);
  second.close();
  await pass(20_000);
  expect([second.heard, second.state().cooldown]).toEqual([[], 0]);
});

test('a new code can be had once a minute, by the clock', async () => {
  const { gate, state } = await openGate();
  answers[RESEND] = { status: 'sent' };
  setCode(gate, '111');
  await handleResend(gate);
  expect(state()).toMatchObject({ code: '', cooldown: 60, message: { text: 'New code sent! Check your inbox.' } });
  expect(callsOf(STATUS)).toHaveLength(2);
  await pass(3_000);
  expect(state()).toMatchObject({ cooldown: 57, message: null });
  // The member reads the mail: the phone holds the app's timers.
  jest.setSystemTime(Date.now() + 40_000);
  await pass(1_000);
  expect(state().cooldown).toBe(16);
  await handleResend(gate);
  expect(callsOf(RESEND)).toHaveLength(1);
  await pass(16_000);
  answers[RESEND] = 503;
  await handleResend(gate);
  expect(state()).toMatchObject({ resendFailed: true, cooldown: 0 });
  expect(state().message?.text).toBe('Unable to resend verification code right now.');
});

test('an address that was mistyped, and whose answer got lost, can be taken back', async () => {
  const { gate } = await openGate();
  for (const address of ['chpio@mail.example', 'chipo@mail.example']) {
    openChangeForm(gate);
    setNewEmail(gate, address);
    answers[CHANGE] = 502;
    await handleChangeEmail(gate);
  }
  expect(callsOf(CHANGE).map(({ body }) => JSON.parse(String(body)).new_email)).toEqual([
    'chpio@mail.example',
    'chipo@mail.example',
  ]);
});

test('a new address whose answer got lost counts: a code for any other one is refused', async () => {
  const { gate, heard, state } = await openGate();
  const email = 'rudo@mail.example';
  openChangeForm(gate);
  setNewEmail(gate, email);
  answers[CHANGE] = 502;
  answers[STATUS] = { ...UNVERIFIED, email };
  await handleChangeEmail(gate);
  expect([heard, state().newEmail]).toEqual([[`now ${email}`], null]);

  // Nobody could say how the account stood; the member types the code that came.
  answers[STATUS] = UNVERIFIED;
  const later = await openGate();
  answers[STATUS] = { ...UNVERIFIED, email };
  answers[VERIFY] = 400;
  setCode(later.gate, '123456');
  await handleVerify(later.gate);
  expect([later.heard, later.state().code]).toEqual([[`now ${email}`], '123456']);
});

const trouble = (id: number, status = ' Bounced ') => ({
  email: 'chipo@mail.example',
  delivery_problem: true,
  delivery: { status, id },
});

test('undeliverable mail leads to the selfie check once for each trouble, also when the member comes back', async () => {
  answers[STATUS] = trouble(1);
  const first = await openGate();
  await pass(30_000);
  expect(first.heard).toEqual(['selfie']);
  first.close();
  const second = await openGate();
  expect([second.heard, second.view().help]).toEqual([[], 'instead']);
  answers[STATUS] = trouble(2, 'delayed');
  await pass(15_000);
  answers[STATUS] = { ...trouble(3), recovery_actions: { verify_by_face: false } };
  await pass(15_000);
  expect([second.heard, second.view().canUseSelfie]).toEqual([[], false]);
  answers[STATUS] = trouble(3);
  await pass(30_000);
  expect(second.heard).toEqual(['selfie']);
});

test('a member who looked at the selfie check by choice is not sent there by the first bad news', async () => {
  answers[STATUS] = UNVERIFIED;
  const first = await openGate();
  openSelfie(first.gate);
  first.close();
  answers[STATUS] = trouble(11);
  const second = await openGate();
  expect([first.heard, second.heard, second.view().help]).toEqual([['selfie'], [], 'instead']);
  answers[STATUS] = trouble(12);
  await pass(15_000);
  expect(second.heard).toEqual(['selfie']);
});

test('word of the old address that comes after a change is dropped', async () => {
  const { gate, heard, state, view } = await openGate();
  let answerLate = (_: Response) => {};
  answers[STATUS] = new Promise<Response>((resolve) => {
    answerLate = resolve;
  });
  await pass(15_000);
  openChangeForm(gate);
  expect(state().newEmail).toBe('Chipo@mail.example');
  setNewEmail(gate, ' New@Mail.example ');
  answers[CHANGE] = { email: 'new@mail.example' };
  await handleChangeEmail(gate);
  expect([heard, state().newEmail, state().message?.text]).toEqual([
    ['now new@mail.example'],
    null,
    'Verification code sent to your updated email.',
  ]);
  answerLate(reply(200, trouble(9)));
  await pass();
  expect([heard.length, view().help, state().status]).toEqual([1, null, null]);
  answers[STATUS] = UNVERIFIED;
  await pass(15_000);
  expect(state().status).toEqual(UNVERIFIED);
});

test('a change that fails keeps its form; an unchanged address needs no request', async () => {
  const { gate, state } = await openGate({ onEmailChanged: () => Promise.reject(new Error('')) });
  openChangeForm(gate);
  answers[CHANGE] = 500;
  for (const [address, error] of [
    ['  ', 'Enter your email.'],
    ['a@b.example', 'Could not update email'],
  ] as const) {
    setNewEmail(gate, address);
    await handleChangeEmail(gate);
    expect([state().message?.text, state().newEmail]).toEqual([error, address]);
  }
  answers[CHANGE] = { email: 'a@b.example' };
  await handleChangeEmail(gate);
  expect([state().message?.text, state().newEmail]).toEqual(['Could not update your email.', 'a@b.example']);
  setNewEmail(gate, ' CHIPO@mail.example');
  await handleChangeEmail(gate);
  expect([state().newEmail, callsOf(CHANGE).length]).toEqual([null, 2]);
});

test('the way back goes through what lies on top', async () => {
  answers['/auth/me/email-verification-review-request'] = { email_verification: { support_review: true } };
  const { gate, heard, view, state } = await openGate();
  await handleSupportReview(gate);
  expect([view().help, state().message?.text]).toEqual(['instead', view().helpText]);
  showCode(gate);
  expect(view().help).toBe('below');
  openChangeForm(gate);
  handleBack(gate);
  expect(state().newEmail).toBeNull();
  handleBack(gate);
  expect([view().help, heard]).toEqual(['instead', []]);
  handleBack(gate);
  expect(heard).toEqual(['sign in']);
});

test('without any address the member is asked for one, and nothing is sent', async () => {
  answers[STATUS] = silence();
  const { gate, state } = await openGate({ email: ' ' });
  setCode(gate, '123456');
  for (const ask of [handleVerify, handleResend]) {
    await ask(gate);
    expect([state().newEmail, state().message?.text]).toEqual(['', expect.stringContaining("couldn't find the email")]);
    closeChangeForm(gate);
  }
  expect(asked.map(({ path }) => path)).toEqual([STATUS]);
});
