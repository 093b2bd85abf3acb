import {
  getPushChannels,
  getPushPermission,
  getPushToken,
  requestPushPermission,
  setPushChannel,
} from '../../device/push';
import { registerPushToken } from '../../services/api/accountApi';
import { decidePushPermissionAction } from '../../services/pushPermission';
import { restartShell, setShell } from '../shellState';
import { shouldCreateKindChannels } from './pushChannels';
import { forgetPushRegistration, reregisterPushTokenAfterReissue, setupPushNotifications } from './pushSetup';

jest.mock('../../device/push');
jest.mock('../../services/api/accountApi');

const GRANTED = { status: 'granted', canAskAgain: true } as const;
const MINUTE_MS = 60_000;

/** The tokens that the service was given, with the version of the channels. */
const registered = () => jest.mocked(registerPushToken).mock.calls.splice(0);

let warn: jest.SpyInstance;

beforeEach(() => {
  jest.useFakeTimers();
  warn = jest.spyOn(console, 'warn').mockImplementation(() => {});
  restartShell();
  forgetPushRegistration();
  jest.mocked(getPushPermission).mockResolvedValue(GRANTED);
  jest.mocked(getPushChannels).mockResolvedValue([]);
  jest.mocked(setPushChannel).mockReset().mockResolvedValue();
  jest.mocked(getPushToken).mockResolvedValue('phone-1');
  jest.mocked(registerPushToken).mockReset().mockResolvedValue();
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('the phone is registered once in ten minutes, and again after a failure, for another account or new tokens', async () => {
  jest.mocked(registerPushToken).mockRejectedValueOnce(new Error('offline'));
  await setupPushNotifications('rudo');
  await setupPushNotifications('rudo');
  expect(registered()).toEqual([
    ['phone-1', 1],
    ['phone-1', 1],
  ]);
  expect(
    jest
      .mocked(setPushChannel)
      .mock.calls.slice(0, 6)
      .map(([id]) => id),
  ).toEqual(['default', 'messages', 'matches', 'likes', 'account', 'reminders']);
  jest.advanceTimersByTime(5 * MINUTE_MS);
  await setupPushNotifications('rudo');
  expect(registered()).toEqual([]);
  await setupPushNotifications('farai');
  expect(registered()).toHaveLength(1);
  await reregisterPushTokenAfterReissue('farai');
  expect(registered()).toEqual([['phone-1', 1]]);
  jest.advanceTimersByTime(11 * MINUTE_MS);
  await setupPushNotifications('farai');
  expect(registered()).toHaveLength(1);
});

test('set-ups at the same time share one registration; none comes after a sign-out began', async () => {
  await Promise.all([setupPushNotifications('rudo'), setupPushNotifications('rudo')]);
  expect(registered()).toHaveLength(1);

  let giveToken = (_token: string) => {};
  jest.mocked(getPushToken).mockReturnValue(
    new Promise((resolve) => {
      giveToken = resolve;
    }),
  );
  const late = setupPushNotifications('farai');
  setShell({ signingOut: true });
  giveToken('phone-1');
  await late;
  await reregisterPushTokenAfterReissue('farai');
  expect(registered()).toEqual([]);
});

test('the member is asked once, at a moment that allows it; a refusal is logged once', async () => {
  jest.mocked(getPushPermission).mockResolvedValue({ status: 'undetermined', canAskAgain: true });
  jest.mocked(requestPushPermission).mockResolvedValue({ status: 'denied', canAskAgain: true });
  await setupPushNotifications('rudo');
  expect(requestPushPermission).not.toHaveBeenCalled();
  await setupPushNotifications('rudo', { allowPrompt: true });
  jest.mocked(getPushPermission).mockResolvedValue({ status: 'denied', canAskAgain: true });
  await setupPushNotifications('rudo', { allowPrompt: true });
  await setupPushNotifications('rudo');
  expect(requestPushPermission).toHaveBeenCalledTimes(1);
  expect(warn.mock.calls.map(([, status]) => status)).toEqual(['undetermined', 'denied']);
  expect(registered()).toEqual([]);
});

test.each([
  { permission: GRANTED, allowPrompt: false, alreadyPrompted: true, action: 'register' },
  { permission: { status: 'denied', canAskAgain: false }, allowPrompt: true, alreadyPrompted: false, action: 'skip' },
  { permission: { status: 'denied', canAskAgain: true }, allowPrompt: true, alreadyPrompted: false, action: 'request' },
] as const)(
  '$permission.status, to be asked again: $permission.canAskAgain: $action',
  ({ permission, action, ...flags }) => {
    expect(decidePushPermissionAction(permission, flags)).toBe(action);
  },
);

test('a member who switched the old channel off gets no new ones', () => {
  const off = { id: 'default', importance: 'none' } as const;
  const likes = { id: 'likes', importance: 'other' } as const;
  expect([[], [off], [off, likes]].map(shouldCreateKindChannels)).toEqual([true, false, true]);
});
