import { AccountLockedError, isAccountUnavailableError, SessionInvalidatedError } from './accountErrors';
import { resolveAccountLockFromAuthResponse } from './authRefusals';

test.each([
  { body: { detail: { status: ' Suspended ' } }, kind: 'suspended' },
  { body: { status: 'active', account_status: 'banned' }, kind: 'banned' },
  { body: { detail: 'Account disabled by an administrator' }, kind: 'unavailable' },
  { body: { detail: { message: 'You were BANNED.' } }, kind: 'banned' },
  { body: { detail: { msg: 'This account is suspended' } }, kind: 'suspended' },
  { body: { detail: 'Unbanned members may return' }, kind: null },
  { body: { detail: 'User inactive' }, kind: null },
  { body: 'banned', kind: null },
  { status: 401, body: { detail: 'banned' }, kind: null },
])('a refused refresh reads as $kind: $body', ({ status = 403, body, kind }) => {
  expect(resolveAccountLockFromAuthResponse(status, body)).toBe(kind);
});

test.each([
  { error: new AccountLockedError('banned'), quiet: true },
  { error: new SessionInvalidatedError(), quiet: true },
  { error: { name: 'SessionInvalidatedError' }, quiet: true },
  { error: new Error('your account is no longer available'), quiet: true },
  { error: 'Your account is unavailable', quiet: true },
  { error: new Error('Your account is unavailable today.'), quiet: false },
  { error: null, quiet: false },
])('screens stay quiet about $error: $quiet', ({ error, quiet }) => {
  expect(isAccountUnavailableError(error)).toBe(quiet);
});
