import { holdService, makeSession, playService, reply } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import {
  followAddress,
  openAccountEmail,
  sendAccountCode,
  typeCode,
  typeEmail,
  verifyAccountEmail,
} from './accountEmail';

const ADDRESS = 'rudo@x.example';
const onEmailChanged = jest.fn(async () => {});
const onEmailVerified = jest.fn(async () => {});

beforeEach(async () => {
  jest.clearAllMocks();
  await clearSession();
  await saveSession(makeSession(ADDRESS));
});

afterEach(() => jest.restoreAllMocks());

const open = (address = ADDRESS) => openAccountEmail(address, { onEmailChanged, onEmailVerified });

test.each([
  { name: 'the same but for capitals', address: ADDRESS, typed: ' Rudo@X.example ', path: '/auth/resend-verification' },
  { name: 'another', address: ADDRESS, typed: 'Moyo@x.example', path: '/auth/me/change-email' },
  { name: 'the first one', address: '', typed: 'moyo@x.example', path: '/auth/me/change-email' },
  { name: 'none', address: ADDRESS, typed: ' ', path: undefined },
])('a code for an address that is $name: $path', async ({ address, typed, path }) => {
  const asked = playService(() => reply(200, { email: 'moyo@x.example' }));
  const account = open(address);
  typeEmail(account, typed);
  await sendAccountCode(account);
  expect(asked[0]?.path).toBe(path);
  expect(onEmailChanged.mock.calls).toEqual(path?.endsWith('change-email') ? [['moyo@x.example']] : []);
});

test('the news of a sent code outlives the change of address that it brings, not one from elsewhere', async () => {
  playService(({ path }) => reply(path.endsWith('change-email') ? 200 : 503, { email: 'moyo@x.example' }));
  const account = open();
  typeEmail(account, 'moyo@x.example');
  await sendAccountCode(account);
  followAddress(account, 'moyo@x.example');
  const sent = { email: 'moyo@x.example', message: { text: 'Code sent. Check your email.', tone: 'success' } };
  expect(account.state.getState()).toMatchObject(sent);
  typeCode(account, '12 34-5678');
  expect(account.state.getState().code).toBe('123456');
  followAddress(account, 'ann@x.example');
  expect(account.state.getState()).toMatchObject({ email: 'ann@x.example', code: '', message: null });
});

test('a refused code stays in its field; the right one verifies the known address when the field is empty', async () => {
  const asked = playService((_call, count) => (count === 1 ? reply(400, { detail: 'Wrong code.' }) : reply(200)));
  const account = open();
  typeEmail(account, '');
  expect(await verifyAccountEmail(account)).toBe(false);
  typeCode(account, '123456');
  expect(await verifyAccountEmail(account)).toBe(false);
  expect(account.state.getState()).toMatchObject({ code: '123456', message: { text: 'Wrong code.' } });
  expect(await verifyAccountEmail(account)).toBe(true);
  expect(JSON.parse(String(asked[0]?.body))).toEqual({ email: ADDRESS, code: '123456' });
  expect(onEmailVerified).toHaveBeenCalledTimes(1);
});

test.each(['Send code', 'Verify'])(
  '%s: an answer that comes late changes nothing for the next member',
  async (button) => {
    const service = holdService();
    const account = open();
    typeEmail(account, 'moyo@x.example');
    typeCode(account, '123456');
    const asked = button === 'Verify' ? verifyAccountEmail(account) : sendAccountCode(account);
    const path = button === 'Verify' ? '/auth/verify-email' : '/auth/me/change-email';
    const late = await service.next(`POST ${path}`);
    await clearSession();
    await saveSession(makeSession('ann@x.example'));
    await late.answer(200, { email: 'moyo@x.example' });
    await asked;
    expect([onEmailChanged.mock.calls, onEmailVerified.mock.calls]).toEqual([[], []]);
  },
);
