/*
 * Follows the option lists through failure, a shared request, cleaning, ageing and a reply without
 * content, then tests how stored answers join the lists. The first test is one long sequence over
 * the module's shared state, so its steps depend on their order and on the running count of
 * requests.
 */
import {
  getProfileOptions,
  getProfileOptionsSnapshot,
  isProfileOptionsStale,
  PROFILE_OPTIONS_MAX_AGE_MS,
  subscribeProfileOptions,
  withLegacyOption,
  withLegacyOptions,
} from './profileOptions';
import { PROFILE_OPTIONS_DEFAULTS } from './profileOptionsDefaults';

const { gender, interests } = PROFILE_OPTIONS_DEFAULTS;
/**
 * Untidy on purpose: the label has to be trimmed, the blank state becomes null and the latitude
 * sent as text becomes a number.
 */
const harare = { label: ' Harare ', city: 'Harare', state: '  ', country: 'Zimbabwe', lat: '-17.8', lng: 31 };

let service: jest.SpyInstance;
/**
 * Serves a single request; later ones fall back to the rejection set up in beforeEach.
 */
const answer = (body: unknown, status = 200) =>
  service.mockImplementationOnce(async () => new Response(JSON.stringify(body), { status }));

beforeEach(() => {
  jest.useFakeTimers();
  service = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('offline'));
});
afterEach(() => jest.restoreAllMocks());

test('the built-in lists serve until the service has answered, and grow stale after five minutes', async () => {
  answer('down', 500);
  expect(await getProfileOptions()).toEqual(PROFILE_OPTIONS_DEFAULTS);
  // The 500 left the lists stale, so this call asks again and meets the offline error. That makes
  // two requests.
  expect(await getProfileOptions()).toEqual(PROFILE_OPTIONS_DEFAULTS);
  expect(isProfileOptionsStale()).toBe(true);

  const seen: string[][] = [];
  const stop = subscribeProfileOptions((options) => seen.push(options.gender));
  answer({
    gender: ['  Man', 'man', '', 5, 'Woman'],
    intent: [],
    religion: 'Catholic',
    location_areas: [
      { ...harare, country: undefined },
      { ...harare, lat: 'abc' },
      harare,
      { ...harare, label: 'HARARE' },
    ],
  });
  // Both calls wait for one request, the third in total, yet each gets a copy of its own.
  const [first, second] = await Promise.all([getProfileOptions(), getProfileOptions()]);
  expect(service).toHaveBeenCalledTimes(3);
  expect(second).toEqual(first);
  expect(second).not.toBe(first);
  expect(first).toEqual({
    ...PROFILE_OPTIONS_DEFAULTS,
    gender: ['Man', 'Woman'],
    locationAreas: [{ ...harare, label: 'Harare', state: null, lat: -17.8 }],
  });

  first.gender.push('Changed by a screen');
  expect(getProfileOptionsSnapshot().gender).toEqual(['Man', 'Woman']);
  await getProfileOptions();
  expect(service).toHaveBeenCalledTimes(3);

  // At exactly the maximum age the lists are still fresh; one millisecond more makes them stale.
  jest.advanceTimersByTime(PROFILE_OPTIONS_MAX_AGE_MS);
  expect(isProfileOptionsStale()).toBe(false);
  jest.advanceTimersByTime(1);
  expect(isProfileOptionsStale()).toBe(true);

  stop();
  // A null body still counts as an answer: each list returns to its default and the age starts
  // anew.
  answer(null);
  expect(await getProfileOptions()).toEqual(PROFILE_OPTIONS_DEFAULTS);
  expect(isProfileOptionsStale()).toBe(false);
  // Only the first successful reply was heard, since the listener was removed before the second.
  expect(seen).toEqual([['Man', 'Woman']]);
});

test('a stored answer stays on offer, under its newer wording where there is one', () => {
  expect(withLegacyOption(gender, 'male')).toEqual(gender);
  expect(withLegacyOption(gender, ' Pansexual ')).toEqual([...gender, 'Pansexual']);
  expect(withLegacyOption(gender, '  ')).toEqual(gender);
  expect(withLegacyOptions(interests, ['Knitting', 'knitting ', 'Music', null])).toEqual([...interests, 'Knitting']);
});
