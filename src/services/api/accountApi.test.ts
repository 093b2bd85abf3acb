import { steering, steerPhone } from '../../device/steering.web';
import { makeSession, playService, reply } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';
import { getAccountStatus, sendClientBuildReport, sendForegroundHeartbeat, updateCurrentLocation } from './accountApi';

const session = makeSession('rudo');

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  await saveSession(session);
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('nothing is said to the service while the app is not in front', async () => {
  const asked = playService(() => reply(200));
  steerPhone('appState', 'background');
  await expect(sendForegroundHeartbeat()).resolves.toBeNull();
  steerPhone('appState', 'active');
  expect(asked).toEqual([]);
});

const bulawayo = { lat: -20.1, lng: 28.6, city: 'Bulawayo', state: null, country: 'Zimbabwe' };
const harare = { lat: -17.8, lng: 31, city: 'Harare', state: 'Harare Province', country: 'Zimbabwe' };

test.each([
  { name: "the service's place wins", status: 200, body: { location: bulawayo }, gives: bulawayo },
  { name: "else the phone's", status: 200, body: { location: { lat: 'x' } }, gives: harare },
  { name: 'else the phone has it alone', status: 200, body: '<html>', gives: harare },
  { name: 'a refusal says nothing', status: 500, body: {}, gives: undefined },
])('a position is told: $name', async ({ status, body, gives }) => {
  const asked = playService(() => reply(status, body));
  await expect(updateCurrentLocation(-17.8, 31, 'rudo')).resolves.toEqual(gives);
  const { city, state, country } = harare;
  expect(JSON.parse(String(asked[0]?.body))).toEqual({ latitude: -17.8, longitude: 31, city, state, country });
});

test('a position that the phone has no name for is told all the same; nobody is told for another account', async () => {
  const { place } = steering.location;
  steering.location.place = null;
  const asked = playService(() => reply(200, {}));
  await expect(updateCurrentLocation(-17.8, 31)).resolves.toBeNull();
  steering.location.place = place;
  expect(JSON.parse(String(asked[0]?.body))).toEqual({ latitude: -17.8, longitude: 31 });
  await expect(updateCurrentLocation(-17.8, 31, 'tariro')).resolves.toBeUndefined();
  expect(asked).toHaveLength(1);
});

test.each([
  { status: 200, body: { recorded: true }, recorded: true },
  { status: 200, body: { recorded: 'yes' }, recorded: false },
  { status: 200, body: '<html>', recorded: false },
  { status: 422, body: { recorded: true }, recorded: false },
])('a build report counts only when the service says so: $status $body', async ({ status, body, recorded }) => {
  playService(() => reply(status, body));
  const report = { surface: 'android_apk', version: '1.0', build: 1, update_id: null, runtime: null } as const;
  await expect(sendClientBuildReport({ ...report, device_maker: null, device_model: null })).resolves.toBe(recorded);
});

test('a refusal that is no JSON has its own text', async () => {
  playService(() => reply(400, '<html>'));
  await expect(getAccountStatus()).rejects.toThrow('Failed to get status');
});
