import { finishedProfile } from '../../answers/scriptedProfile';
import type { PushData } from '../../device/pushTypes';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { steerPhone } from '../../device/steering';
import { type AskedCall, makeSession, makeToken, playService, reply } from '../../services/requests/scriptedService';
import { sendWaitingLogouts } from '../../services/session/serverLogout';
import { claimPhone } from '../account/memberData';
import { signOut } from '../account/signOut';
import { startDuties } from '../duties/duties';
import { dispatchSocketEvent } from '../duties/socketDispatch';
import { navigationRef } from '../navigation/navigationRef';
import { signInMember } from '../scriptedMember';
import { getShell, setShell, showProfile } from '../shellState';

jest.mock('../../services/webSocket');

const NID = '0123456789abcdef0123456789abcdef';

/** The navigation container, as far as code outside the screens sees it. */
const container = { routeNames: [] as string[], opened: [] as unknown[], listeners: new Set<() => void>() };

function mountScreens(...routeNames: string[]): void {
  container.routeNames = routeNames;
  for (const listener of container.listeners) listener();
}

let asked: AskedCall[];
let stop = () => {};

const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
const open = (identifier: string, data: PushData) => steerPhone('pushOpened', { identifier, data });
const reports = () =>
  asked.filter(({ path }) => path === '/app/notification-opened').map(({ body }) => JSON.parse(String(body)));
const alerts = () => [...document.querySelectorAll('dialog')].map(({ textContent }) => textContent);

beforeAll(() => {
  navigationRef.current = {
    isReady: () => container.routeNames.length > 0,
    getRootState: () => ({ routeNames: container.routeNames, routes: [{ name: container.routeNames[0] }] }),
    dispatch: ({ payload }: { payload: { name: string; params?: object } }) =>
      container.opened.push([payload.name, payload.params]),
    addListener(_event: string, listener: () => void) {
      container.listeners.add(listener);
    },
  } as never;
});

beforeEach(async () => {
  await startPhoneWith();
  jest.useFakeTimers();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  document.body.innerHTML = '';
  Object.assign(container, { routeNames: [], opened: [] });
  asked = playService(() => reply(404));
  await signInMember(finishedProfile());
});

afterEach(async () => {
  stop();
  await pass(60_000);
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('the notification that started the app comes twice, is reported once, and opens after the gates', async () => {
  const push = { identifier: 'first', data: { type: 'message', match_id: '12', nid: NID } };
  setShell({ signedIn: false, emailGateOpen: false });
  open(push.identifier, push.data);
  stop = startDuties();
  await pass();
  steerPhone('pushOpened', push);
  await pass();
  expect(reports()).toEqual([{ nid: NID, surface: 'android', launch: 'cold' }]);

  mountScreens('WelcomeIntro', 'Login');
  setShell({ signedIn: true });
  await pass();
  mountScreens();
  setShell({ emailGateOpen: true });
  await pass();
  expect(container.opened).toEqual([]);
  mountScreens('Home', 'Chat');
  steerPhone('pushOpened', push);
  mountScreens('Home', 'Chat');
  expect(container.opened).toEqual([['Chat', expect.objectContaining({ matchId: 12, freshnessToken: 'first' })]]);
});

test('inside the app the newest one opens at once; a web page opens outside', async () => {
  mountScreens('Home');
  stop = startDuties();
  await pass();
  const openWindow = jest.spyOn(window, 'open').mockReturnValue(null);
  open('a', { type: 'like' });
  open('b', { type: 'like', destination: { open: 'url', url: 'https://localhost/news' } });
  await pass();
  expect(container.opened).toEqual([['Home', { screen: 'Likes' }]]);
  expect(openWindow.mock.calls[0]?.[0]).toBe('https://localhost/news');
});

test('what one member tapped never opens for the next', async () => {
  setShell({ emailGateOpen: false });
  stop = startDuties();
  await pass();
  open('c', { type: 'like' });
  await pass();
  const leaving = signOut();
  await pass(10_000);
  await leaving;
  await signInMember(finishedProfile({ accountKey: 'farai@x.example' }));
  mountScreens('Home');
  await pass();
  expect(container.opened).toEqual([]);
});

const sessionOf = (name: string) => makeSession(name, makeToken(3600, name));
const lapse = async () => setShell({ signedIn: false, session: null });
const leaveUnheard = async () => {
  playService(() => reply(503));
  const leaving = signOut();
  await pass(10_000);
  await leaving;
};
const leaveHeardLater = async () => {
  await leaveUnheard();
  playService(() => reply(200));
  await Promise.all([sendWaitingLogouts(), pass(10_000)]);
};
const LIKES = ['Home', { screen: 'Likes' }];

test.each([
  { after: 'the session lapsed', leave: lapse, next: 'rudo@x.example', opened: [LIKES] },
  { after: 'the session lapsed', leave: lapse, next: 'farai@x.example', opened: [] },
  { after: 'a sign-out without a network', leave: leaveUnheard, next: 'rudo@x.example', opened: [LIKES] },
  { after: 'a sign-out without a network', leave: leaveUnheard, next: 'farai@x.example', opened: [] },
  { after: 'the service heard of it', leave: leaveHeardLater, next: 'rudo@x.example', opened: [LIKES] },
  { after: 'the service heard of it', leave: leaveHeardLater, next: 'farai@x.example', opened: [] },
])("Rudo's notification, tapped after $after, when $next signs in", async ({ leave, next, opened }) => {
  const rudo = sessionOf('rudo@x.example');
  await claimPhone(rudo);
  setShell({ session: rudo });
  await leave();
  stop = startDuties();
  await pass();
  open('', { type: 'like' });
  await pass();
  const session = sessionOf(next);
  await claimPhone(session);
  showProfile(finishedProfile({ accountKey: next }));
  setShell({ signedIn: true, signingOut: false, session });
  mountScreens('Home');
  await pass();
  expect(container.opened).toEqual(opened);
});

test('a removed photo leaves the profile, and the member reads of it once', async () => {
  const profile = { photo_urls: ['https://media/2.jpg'], has_profile: true, status: 'active' };
  playService(({ path }) => (path === '/profiles/me' ? reply(200, profile) : reply(404)));
  mountScreens('Home');
  stop = startDuties();
  await pass();
  const notice = { type: 'photo_rejected', notification_id: 'n1', below_minimum: 'true' };
  steerPhone('pushReceived', { identifier: 'x', data: notice });
  dispatchSocketEvent(notice);
  await pass(100);
  expect(alerts()).toEqual([expect.stringContaining('Profile paused: add real photos')]);
  expect(getShell().userProfile?.photos).toEqual(['https://media/2.jpg']);
  document.querySelector('button')?.click();
  expect(container.opened).toEqual([['Home', { screen: 'Profile' }]]);
});

test('a tap puts no words of its own into an alert', async () => {
  mountScreens('Home');
  stop = startDuties();
  await pass();
  open('d', { type: 'photo_rejected', title: 'Your account', body: 'Send your password to 0770 000 000' });
  await pass(100);
  expect(alerts()).toEqual([expect.stringMatching(/^Photo removedOne of your photos/)]);
});
