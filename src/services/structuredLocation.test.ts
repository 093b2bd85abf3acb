import { getDisplayLocation, locationsEqual, normalizeStructuredLocation } from './structuredLocation';

const harare = { lat: -17.83, lng: 31.05, city: 'Harare', state: null, country: 'Zimbabwe' };

test.each([
  { name: 'the edges of the map', given: { lat: 90, lng: -180, country: 'Z' }, shown: 'Z' },
  { name: 'beyond the edge', given: { lat: 90.0001, lng: 0, country: 'Z' }, shown: null },
  {
    name: 'coordinates as texts, blanks in the name',
    given: { lat: ' -17.83 ', lng: '31', city: ' Cape   Town ' },
    shown: 'Cape Town',
  },
  {
    name: 'a city without a letter gives way to the state',
    given: { ...harare, city: '4711', state: 'Harare Province' },
    shown: 'Harare Province',
  },
  { name: 'an escaped name', given: { ...harare, city: 'N&#39;Djamena' }, shown: "N'Djamena" },
  { name: 'a coordinate in another notation', given: { ...harare, lat: '0x10' }, shown: null },
  { name: 'no coordinates', given: { city: 'Harare' }, shown: null },
  { name: 'no name', given: { lat: 1, lng: 1, city: '--' }, shown: null },
  { name: 'no record', given: 'Harare', shown: null },
])('$name', ({ given, shown }) => {
  expect(getDisplayLocation(given)).toBe(shown);
});

test('places are equal by their five fields', () => {
  expect(normalizeStructuredLocation({ ...harare, source: 'gps' })).toEqual(harare);
  expect(locationsEqual(harare, { ...harare, source: 'gps' })).toBe(true);
  expect(locationsEqual(harare, { ...harare, lat: 0 })).toBe(false);
  expect(locationsEqual(harare, null)).toBe(false);
  expect(locationsEqual('x', undefined)).toBe(true);
});
