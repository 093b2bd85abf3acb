import { plantSeed, SEED_PASSWORD } from './seeds';
import { type Standin, startStandin } from './server';
import { TestPhone } from './testPhone';

let standin: Standin;
let phone: TestPhone;

const start = async (seed: Parameters<typeof plantSeed>[0]): Promise<void> => {
  standin = await startStandin({ world: plantSeed(seed), port: 0 });
  phone = new TestPhone(standin);
};

afterEach(() => standin.close());

type Session = { access_token: string; refresh_token: string };
type Job = { status: string; status_url: string; operation_token: string };

/** Asks for the result of a check until there is one. */
async function outcome(job: Job, headers: Record<string, string> = {}): Promise<Record<string, never>> {
  for (;;) {
    const { body } = await phone.send('GET', job.status_url, undefined, headers);
    if ((body as Job).status !== 'processing') return body;
    for (const running of standin.world.jobs) running.readyAt = 0;
  }
}

const later = { prefer: 'respond-async' };

test('an email account passes its gate by code, after a wrong code and a better address', async () => {
  await start('empty');
  const given = { email: 'Tsitsi@Livoza.example', password: SEED_PASSWORD };
  phone.keep(await phone.ask<Session>('POST', '/auth/signup', given));
  expect(await phone.refusal('POST', '/auth/signup', given)).toBe('409 This email is already registered.');
  expect(await phone.refusal('GET', '/profiles/me')).toBe('404 Profile not found');

  await phone.ask('POST', '/standin/mail', { member: 1, delivery: 'bounced', code: '777111' });
  const status = () => phone.ask('GET', '/auth/me/email-verification-status');
  expect(await status()).toMatchObject({ delivery_problem: true, delivery: { status: 'bounced' } });
  const better = { email: 'tsitsi.m@livoza.example' };
  expect(await phone.ask('POST', '/auth/me/change-email', { new_email: better.email })).toEqual(better);
  expect(await status()).toMatchObject({ delivery_problem: false, account_verified: false });
  expect(await phone.refusal('POST', '/auth/verify-email', { ...better, code: '123456' })).toMatch(/^400 Invalid/);
  await phone.ask('POST', '/auth/verify-email', { ...better, code: '777111' });
  expect(await phone.ask('POST', '/auth/resend-verification', better)).toEqual({ status: 'already_verified' });
});

test('a user-name account sets up its recovery, and a selfie gives it back', async () => {
  await start('empty');
  const username = 'rumbi';
  phone.keep(await phone.ask<Session>('POST', '/auth/signup/username', { username, password: SEED_PASSWORD }));
  await phone.ask('POST', '/auth/username/recovery-setup', { contact: '+263 77 000 0000', recovery_phrase: 'msasa' });
  const job = (await phone.sendPicture('/verification/precheck-selfie', {}, later)).body as Job;
  expect(await outcome(job)).toMatchObject({ status: 'completed', result: { face_detected: true } });

  phone = new TestPhone(standin);
  const recover = async (recovery_phrase: string) => {
    const texts = { username, contact: '+263 77 000 0000', recovery_phrase };
    const begun = (await phone.sendPicture('/auth/username/recovery-selfie', texts, later)).body as Job;
    expect((await phone.send('GET', begun.status_url)).status).toBe(404);
    return outcome(begun, { 'x-recovery-operation-token': begun.operation_token });
  };
  expect(await recover('acacia')).toMatchObject({ status: 'manual_review' });
  const { recovery_token } = await recover('msasa');
  await phone.ask('POST', '/auth/username/recovery-reset', { username, recovery_token, new_password: 'Another-1' });
  await phone.ask('POST', '/auth/login/username', { username, password: 'Another-1' });
});

test('a selfie fails, is taken again and goes to review, as a test wants it', async () => {
  await start('harare');
  await phone.signIn('chipo@livoza.example');
  const submit = async () => outcome((await phone.sendPicture('/verification/submit-selfie', {}, later)).body);
  await phone.ask('POST', '/standin/checks', { selfie: 'failed' });
  expect(await submit()).toMatchObject({ status: 'failed', error: expect.stringContaining('No face detected') });
  await phone.ask('POST', '/standin/checks', { selfie: 'pending' });
  expect(await submit()).toMatchObject({ status: 'completed', result: { status: 'pending' } });
  expect(await phone.ask('GET', '/verification/me')).toEqual([{ status: 'pending' }]);
});

test('a new password signs the other phones out and gives this one new tokens', async () => {
  await start('harare');
  await phone.signIn('rudo@livoza.example');
  const other = await new TestPhone(standin).signIn('rudo@livoza.example');
  const change = { current_password: SEED_PASSWORD, new_password: 'Moonrise-2027' };
  phone.keep(await phone.ask<Session>('POST', '/account/change-password', change));
  await phone.ask('GET', '/profiles/me');
  expect(await other.refusal('GET', '/profiles/me')).toBe('401 Token revoked');

  const mail = { email: 'rudo@livoza.example', code: '123456' };
  expect(await other.refusal('POST', '/auth/verify-reset-code', { ...mail, code: '1' })).toMatch(/^400/);
  const reset = await other.ask<Session>('POST', '/auth/reset-password', { ...mail, new_password: SEED_PASSWORD });
  await other.keep(reset).signIn('rudo@livoza.example');
});

test('the doors close an account in each of the ways that the app tells apart', async () => {
  await start('harare');
  await (await phone.signIn('rudo@livoza.example')).connect();
  const refresh = () => phone.refusal('POST', '/auth/refresh', { refresh_token: phone.refreshToken });
  const set = (changes: object) => phone.ask('POST', '/standin/account', { member: 2, ...changes });

  await set({ status: 'suspended', statusReason: 'Reports' });
  await phone.hear('closed');
  expect(await phone.refusal('GET', '/profiles/me')).toBe('403 User inactive');
  const standing = { status: 'suspended', suspension_reason: 'Reports', has_pending_appeal: false };
  expect(await phone.ask('GET', '/auth/me/status')).toMatchObject(standing);
  await phone.ask('POST', '/auth/me/appeal', { reason: 'It was a misunderstanding.' });
  expect(await phone.ask('GET', '/app/bootstrap')).toMatchObject({ auth: { has_pending_appeal: true } });

  await set({ locked: true });
  const refused = await phone.send('POST', '/auth/refresh', { refresh_token: phone.refreshToken });
  expect(refused).toMatchObject({ status: 403, body: { detail: { status: 'suspended' } } });

  await set({ locked: false, status: 'active' });
  await phone.signIn('rudo@livoza.example');
  await phone.ask('POST', '/standin/tokens/expire', { member: 2 });
  expect(await phone.refusal('GET', '/profiles/me')).toBe('401 Could not validate credentials');
  phone.keep(await phone.ask<Session>('POST', '/auth/refresh', { refresh_token: phone.refreshToken }));
  await phone.ask('POST', '/standin/tokens/revoke', { member: 2 });
  expect(await phone.refusal('GET', '/profiles/me')).toBe('401 Token revoked');
  expect(await refresh()).toBe('401 Token revoked');
});

test('a fault meets the calls that it names, as often as it says', async () => {
  await start('harare');
  await phone.signIn('rudo@livoza.example');
  const fault = { path: '/profiles/me', method: 'GET', times: 2, status: 503, headers: { 'retry-after': '1' } };
  await phone.ask('POST', '/standin/faults', fault);
  const statuses = [];
  for (let call = 0; call < 3; call += 1) statuses.push((await phone.send('GET', '/profiles/me')).status);
  expect(statuses).toEqual([503, 503, 200]);
  await phone.ask('POST', '/standin/faults', { path: '/profiles/me', cut: true });
  await expect(phone.send('GET', '/profiles/me')).rejects.toThrow();
  await phone.ask('GET', '/profiles/me');
});
