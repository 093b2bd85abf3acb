import { makeSession, playService, reply } from '../services/requests/scriptedService';
import type { AccountStatus } from '../services/session/accountStatus';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { openSuspension, sendAppeal, watchSuspension } from './suspension';
import { describeSuspension, isLocked } from './suspensionRules';

const SUSPENDED: AccountStatus = {
  status: 'suspended',
  suspension_reason: 'Reported messages',
  ban_reason: null,
  suspended_at: '2026-03-05T09:00:00Z',
  banned_at: null,
  suspension_count: 2,
  has_pending_appeal: false,
  appeal_history: [],
  support_email: '',
};

beforeEach(async () => {
  await clearSession();
  await saveSession(makeSession('rudo'));
  jest.useFakeTimers();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

const labels = (status: AccountStatus) => describeSuspension(status).guidance.map(({ label }) => label);

test.each([
  {
    name: 'suspended for the second time',
    status: SUSPENDED,
    says: ['Account Suspended', 'Reported messages', 'This is suspension #2.'],
    guidance: ['Review Window', 'Next Action'],
  },
  {
    name: 'banned',
    status: { ...SUSPENDED, status: 'banned', ban_reason: 'Fraud' },
    says: ['Account Banned', 'Fraud', undefined],
    guidance: ['Review Window', 'Next Action'],
  },
  {
    name: 'unavailable',
    status: { ...SUSPENDED, status: 'unavailable' },
    says: ['Account unavailable', null, 'This is suspension #2.'],
    guidance: ['Next Action'],
  },
  {
    name: 'a lock that the phone met',
    status: { ...SUSPENDED, suspension_reason: null, suspended_at: null, suspension_count: 0, local_lock: true },
    says: ['Account Suspended', null, undefined],
    guidance: ['Next Action'],
  },
])('$name', ({ status, says, guidance }) => {
  const { title, reason, warning } = describeSuspension(status);
  expect([title, reason, warning?.slice(0, 22)]).toEqual(says);
  expect(labels(status)).toEqual(guidance);
});

test('the subject of the mail to support survives in its link', () =>
  expect(describeSuspension({ ...SUSPENDED, support_email: 'help@x.example' }).mailLink).toBe(
    'mailto:help@x.example?subject=Account%20Suspension%20Appeal',
  ));

test('the service is asked at once and once a minute; a failed answer changes nothing, a good one opens the app', async () => {
  const answers = [reply(500), reply(200, { ...SUSPENDED, status: 'banned' }), reply(200, { status: 'active' })];
  const asked = playService(() => answers.shift() ?? reply(503));
  const opened: string[] = [];
  const suspension = openSuspension(SUSPENDED);
  const kind = () => suspension.state.getState().status.status;
  const stop = watchSuspension(suspension, ({ status }) => opened.push(status));
  await jest.advanceTimersByTimeAsync(59_000);
  expect([kind(), opened]).toEqual(['suspended', []]);
  await jest.advanceTimersByTimeAsync(60_000);
  expect([kind(), opened]).toEqual(['banned', []]);
  await jest.advanceTimersByTimeAsync(60_000);
  expect([kind(), opened]).toEqual(['banned', ['active']]);
  stop();
  await jest.advanceTimersByTimeAsync(600_000);
  expect(asked.filter(({ path }) => path === '/auth/me/status')).toHaveLength(3);
});

test('an appeal that the service has is sent, though its answer got lost', async () => {
  const detail = 'You already have an appeal under review.';
  playService(({ method }) =>
    method === 'POST' ? reply(409, { detail }) : reply(200, { ...SUSPENDED, has_pending_appeal: true }),
  );
  const suspension = openSuspension(SUSPENDED);
  suspension.draft.change({ appeal: 'It was not me.' });
  await sendAppeal(suspension);
  expect(suspension.state.getState()).toMatchObject({ isAppealSent: true, isAppealPending: true });
});

test('a refused appeal stays written; a sent one stays under review, whatever an older answer says', async () => {
  const asked = playService(({ method }, count) => reply(count === 1 ? 409 : 200, method === 'GET' ? SUSPENDED : {}));
  const suspension = openSuspension(SUSPENDED);
  const { getState } = suspension.state;
  suspension.draft.change({ appeal: '  too short ' });
  await sendAppeal(suspension);
  expect(asked).toHaveLength(0);
  suspension.draft.change({ appeal: ' It was not me. ' });
  await sendAppeal(suspension);
  expect(getState()).toMatchObject({ isAppealSent: false, isSending: false });
  // The app was closed before the next try.
  const reopened = openSuspension(SUSPENDED).draft.state;
  await jest.advanceTimersByTimeAsync(0);
  expect(reopened.getState()).toEqual({ appeal: ' It was not me. ' });
  await sendAppeal(suspension);
  expect(JSON.parse(String(asked.at(-1)?.body))).toEqual({ reason: 'It was not me.' });
  watchSuspension(suspension, () => {})();
  await jest.advanceTimersByTimeAsync(0);
  expect(getState()).toMatchObject({ isAppealSent: true, isAppealPending: false });
  expect(isLocked(getState().status)).toBe(false);
});
