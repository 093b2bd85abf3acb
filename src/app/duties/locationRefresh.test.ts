import { finishedProfile } from '../../answers/scriptedProfile';
import { subscribeToAppState } from '../../device/appState';
import { steering } from '../../device/steering';
import { type HeldService, holdService } from '../../services/requests/scriptedService';
import { beginSignOut, signInMember } from '../scriptedMember';
import { getShell } from '../shellState';
import {
  allowLocationPrompt,
  promptForLocation,
  refreshLocation,
  requestLocationAccess,
  resetLocationRefresh,
} from './locationRefresh';

const POST = 'POST /profiles/me/location';
const HARARE = { lat: -17.8292, lng: 31.0522, city: 'Harare', state: null, country: 'Zimbabwe' };
const ALLOWED = { status: 'granted', canAskAgain: true } as const;
const REFUSED = { status: 'denied', canAskAgain: true } as const;
const REFUSED_FOR_GOOD = { status: 'denied', canAskAgain: false } as const;

let service: HeldService;
const permission = () => getShell().latestProfile?.locationPermission;
const alerts = () => [...document.querySelectorAll('dialog')].map((dialog) => dialog.getAttribute('aria-label'));
const buttons = () => [...document.querySelectorAll('button')].map(({ textContent }) => textContent);

async function press(text: string): Promise<void> {
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === text)?.click();
  await service.waiting();
}

beforeEach(async () => {
  document.body.innerHTML = '';
  service = holdService();
  steering.permissions.location = { ...ALLOWED };
  steering.location.servicesOn = true;
  resetLocationRefresh();
  await signInMember(finishedProfile({ locationPermission: 'unknown' }));
});

afterEach(() => jest.restoreAllMocks());

test('the place that the service names is kept; a new position is sent once a minute, or when it must be', async () => {
  const refresh = refreshLocation();
  await (await service.next(POST)).answer(200, { location: HARARE });
  await refresh;
  expect(getShell().userProfile).toMatchObject({ location: HARARE, locationPermission: 'granted' });
  await refreshLocation();
  expect(await service.waiting()).toEqual([]);

  const forced = refreshLocation({ force: true });
  const post = await service.next(POST);
  const before = getShell().latestProfile;
  await post.answer(500);
  await forced;
  expect(getShell().latestProfile).toBe(before);
});

test('a refresh that stops at the permission doesn’t make the next one wait', async () => {
  steering.permissions.location = { ...REFUSED };
  await refreshLocation();
  steering.permissions.location = { ...ALLOWED };
  const refresh = refreshLocation();
  await (await service.next(POST)).answer(200, { location: HARARE });
  await refresh;
  expect(permission()).toBe('granted');
});

test('a position that arrives after the sign-out is dropped', async () => {
  const refresh = refreshLocation();
  const post = await service.next(POST);
  beginSignOut();
  await post.answer(200, { location: HARARE });
  await refresh;
  expect(getShell().latestProfile?.location).toBeNull();
});

test.each([
  { name: 'can still ask', known: REFUSED, chosen: 'unknown', title: 'Update your location', offer: 'Allow location' },
  {
    name: 'refused for good',
    known: REFUSED_FOR_GOOD,
    chosen: 'unknown',
    title: 'Update your location',
    offer: 'Open settings',
  },
  { name: 'area by hand', known: REFUSED, chosen: 'manual', title: 'Improve your location', offer: 'Allow location' },
] as const)('the prompt: $name', async ({ known, chosen, title, offer }) => {
  await signInMember(finishedProfile({ locationPermission: chosen }));
  steering.permissions.location = { ...known };
  await promptForLocation();
  await promptForLocation();
  expect([alerts(), buttons()]).toEqual([[title], ['Not now', offer]]);

  await press(offer);
  if (offer === 'Open settings') expect([permission(), alerts()]).toEqual(['denied', []]);
  else await (await service.next(POST)).answer(200, { location: HARARE });
  allowLocationPrompt();
  await promptForLocation();
  expect(alerts()).toEqual(offer === 'Open settings' ? [title] : []);
});

test('after "Not now" the prompt stays away; where the phone allows location, it never comes', async () => {
  steering.permissions.location = { ...REFUSED };
  await promptForLocation();
  await press('Not now');
  steering.answers.location = 'denied';
  await requestLocationAccess();
  allowLocationPrompt();
  await promptForLocation();
  expect(alerts()).toEqual([]);

  resetLocationRefresh();
  steering.permissions.location = { ...ALLOWED };
  const prompt = promptForLocation();
  await (await service.next(POST)).answer(200, { location: HARARE });
  await prompt;
  expect([alerts(), permission()]).toEqual([[], 'granted']);
});

test('a refusal in the system’s own question counts for the whole stay, though the question looks like a leave', async () => {
  steering.permissions.location = { status: 'undetermined', canAskAgain: true };
  steering.answers.location = 'denied';
  const stop = subscribeToAppState((state) => state === 'background' && allowLocationPrompt());
  await promptForLocation();
  await press('Allow location');
  stop();
  steering.answers.location = 'granted';
  await promptForLocation();
  expect([alerts(), permission()]).toEqual([[], 'denied']);
});

test('what is switched off in the phone is explained', async () => {
  steering.location.servicesOn = false;
  await requestLocationAccess();
  expect([alerts(), permission()]).toEqual([['Turn on location services'], 'unknown']);
  await press('Not now');
  steering.location.servicesOn = true;
  steering.permissions.location = { ...REFUSED_FOR_GOOD };
  await requestLocationAccess();
  expect([alerts(), permission()]).toEqual([['Enable location'], 'denied']);
});

test('a phone that refuses by itself, though it was to ask, leads to the settings too', async () => {
  steering.permissions.location = { ...REFUSED };
  steering.answers.location = 'unasked';
  await requestLocationAccess();
  expect([alerts(), permission()]).toEqual([['Enable location'], 'denied']);
});
