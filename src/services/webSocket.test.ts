import { steerPhone } from '../device/steering.web';
import { makeSession, makeToken, playService, reply } from './requests/scriptedService';
import { invalidateAuthSessionScope } from './session/authScope';
import { clearSession, saveSession } from './session/sessionStore';
import {
  addWsHandler,
  disconnectWebSocket,
  ensureWsConnected,
  isForegroundPresenceOnSocket,
  pauseWebSocket,
  wsSendTyping,
} from './webSocket';
import { computeWsReconnectDelayMs, shouldSendTypingFrame } from './webSocketRules';

/** The service's end of a socket. */
class Wire {
  static readonly CONNECTING = 0;
  static readonly OPEN = 1;
  static all: Wire[] = [];
  readyState = Wire.CONNECTING;
  sent: Record<string, unknown>[] = [];
  onopen?: () => void;
  onclose?: () => void;
  onerror?: () => void;
  onmessage?: (event: { data: string }) => void;

  constructor(readonly url: string) {
    Wire.all.push(this);
  }
  static get last(): Wire {
    return Wire.all.at(-1) as Wire;
  }
  send(text: string): void {
    this.sent.push(JSON.parse(text));
  }
  close(): void {
    if (this.readyState > Wire.OPEN) return;
    this.readyState = 3;
    this.onclose?.();
  }
  open(): this {
    this.readyState = Wire.OPEN;
    this.onopen?.();
    return this;
  }
  say(frame: unknown): void {
    this.onmessage?.({ data: typeof frame === 'string' ? frame : JSON.stringify(frame) });
  }
}

const heard: string[] = [];
const listen = () => addWsHandler(({ type }) => heard.push(type));
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
const live = () => Wire.all.filter(({ readyState }) => readyState <= Wire.OPEN).length;

beforeEach(async () => {
  jest.useFakeTimers();
  jest.spyOn(Math, 'random').mockReturnValue(1);
  globalThis.WebSocket = Wire as never;
  Wire.all = [];
  heard.length = 0;
  await saveSession(makeSession('rudo'));
});

afterEach(async () => {
  disconnectWebSocket();
  await clearSession();
  steerPhone('appState', 'active');
  await pass(5000);
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('two handlers share one socket; greeting, keep-alive and presence are its own business', async () => {
  listen();
  listen();
  await pass();
  expect(Wire.all.map(({ url }) => url.replace(/^wss?:.*\//, '/'))).toEqual(['/ws']);
  const wire = Wire.last.open();
  expect(wire.sent).toEqual([{ type: 'auth', token: expect.any(String) }]);
  wire.say({ type: 'ws_ready', foreground_presence: true });
  await pass();
  for (const frame of ['no JSON', 7, { type: 'ping' }, { type: 'match' }]) wire.say(frame);
  steerPhone('appState', 'inactive');
  steerPhone('appState', 'active');
  const named = { type: 'presence', state: 'active', client_id: 'phone', platform: 'android', device_os: 'android' };
  expect(wire.sent.slice(1)).toEqual([
    { type: 'presence', state: 'active' },
    named,
    { type: 'pong' },
    { type: 'presence', state: 'background' },
    named,
  ]);
  expect(heard).toEqual(['ws_open', 'ws_open', 'match', 'match']);
  expect(isForegroundPresenceOnSocket()).toBe(true);
});

test('a lost connection comes back ever more slowly, and at once after it was ready', async () => {
  listen();
  await pass();
  for (const wait of [1000, 2000, 4000]) {
    Wire.last.open().close();
    const count = Wire.all.length;
    await pass(wait - 1);
    expect(Wire.all).toHaveLength(count);
    await pass(1);
    expect(Wire.all).toHaveLength(count + 1);
  }
  // What never was can't break.
  expect(heard).toEqual([]);
  Wire.last.open().say({ type: 'ws_ready' });
  Wire.last.onerror?.();
  expect(heard.slice(-3)).toEqual(['ws_open', 'ws_error', 'ws_close']);
  await pass(1000);
  expect(live()).toBe(1);
});

test('the network is back: the connection opens at once, however long it had still to wait', async () => {
  const onLine = jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  window.dispatchEvent(new Event('offline'));
  listen();
  await pass();
  for (const wait of [1000, 2000, 4000, 8000]) {
    Wire.last.close();
    await pass(wait);
  }
  Wire.last.close();
  onLine.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  await pass();
  expect(live()).toBe(1);
});

test.each([
  { name: 'paused', leave: pauseWebSocket },
  { name: 'signed out', leave: disconnectWebSocket },
  { name: 'in the background', leave: () => steerPhone('appState', 'background') },
])('$name while the session is still being fetched, the phone opens nothing', async ({ leave }) => {
  await saveSession(makeSession('rudo', makeToken(30)));
  playService(async () => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return reply(200, { access_token: makeToken(), refresh_token: 'refresh-2' });
  });
  listen();
  await pass(500);
  leave();
  await pass(60_000);
  expect(Wire.all).toHaveLength(0);
  steerPhone('appState', 'active');
  await pass(5000);
  listen();
  ensureWsConnected();
  await pass(60_000);
  expect(live()).toBe(1);
});

test('the background says goodbye, closes without a word to the handlers, and ends when the app is back', async () => {
  listen();
  await pass();
  const wire = Wire.last.open();
  wire.say({ type: 'ws_ready' });
  steerPhone('appState', 'background');
  expect(wire.sent.at(-1)).toEqual({ type: 'presence', state: 'background' });
  await pass(60_000);
  expect([live(), heard]).toEqual([0, ['ws_open']]);
  steerPhone('appState', 'active');
  await pass(4999);
  expect(live()).toBe(0);
  await pass(1);
  expect(live()).toBe(1);
});

test('a socket never outlives its account, and no phone without a member keeps trying', async () => {
  listen();
  await pass();
  const first = Wire.last.open();
  await saveSession(makeSession('farai', 'token of farai'));
  first.say({ type: 'message' });
  await pass(1000);
  expect([first.readyState, heard]).toEqual([3, []]);
  expect(Wire.last.open().sent).toEqual([{ type: 'auth', token: 'token of farai' }]);

  invalidateAuthSessionScope();
  Wire.last.say({ type: 'message' });
  disconnectWebSocket();
  await clearSession();
  ensureWsConnected();
  await pass(60_000);
  expect([live(), heard, jest.getTimerCount()]).toEqual([0, [], 0]);
});

test('a replaced socket that opens late is closed', async () => {
  listen();
  await pass();
  const late = Wire.last;
  late.close = () => {};
  pauseWebSocket();
  ensureWsConnected();
  await pass();
  late.close = Wire.prototype.close;
  late.open();
  expect([late.readyState, late.sent, live()]).toEqual([3, [], 1]);
});

test('typing is told every 2.5 seconds for each conversation', async () => {
  listen();
  await pass();
  const wire = Wire.last.open();
  wire.sent = [];
  for (const matchId of [7, 8, 7, 0, 2.5]) wsSendTyping(2, matchId);
  await pass(2499);
  wsSendTyping(2, 7);
  await pass(1);
  wsSendTyping(2, 7);
  expect(wire.sent.map(({ match_id }) => match_id)).toEqual([7, 8, 7]);
  expect([shouldSendTypingFrame(Number.NaN, 0), shouldSendTypingFrame(5000, 4999)]).toEqual([true, true]);
});

test('reconnects wait between half a step and a whole one', () => {
  const steps = [0, 1, 2, 3, 4, 5, 6, 99];
  const halves = [500, 1000, 2000, 4000, 8000, 15_000, 15_000, 15_000];
  expect(steps.map((step) => computeWsReconnectDelayMs(step, 0))).toEqual(halves);
  expect(steps.map((step) => computeWsReconnectDelayMs(step, 1))).toEqual(halves.map((half) => 2 * half));
  expect([computeWsReconnectDelayMs(Number.NaN, Number.NaN), computeWsReconnectDelayMs(-3, 7)]).toEqual([750, 1000]);
});
