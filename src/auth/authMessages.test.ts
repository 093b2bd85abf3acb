import { getFriendlyAuthError, getResponseAuthError } from './authMessages';

test.each([
  { name: 'a list of the validation', body: { detail: [{ msg: 'a' }, {}, { msg: 'b' }] }, says: 'a b' },
  { name: 'the first field with words', body: { detail: { msg: '' }, message: null, error: 'Locked' }, says: 'Locked' },
  { name: 'a wrapped error', body: { detail: new Error('Down') }, says: 'Down' },
  { name: 'a number says nothing', body: { detail: 7 }, says: 'fallback' },
  { name: 'no record at all', body: null, says: 'fallback' },
])('the words of a refusal: $name', ({ body, says }) => {
  expect(getResponseAuthError(body, 'fallback')).toBe(says);
});

test('what the platform says of the network is never shown', () => {
  const shown = [new TypeError('Failed to fetch'), { message: ' Network request failed ' }, '', ' Code expired '];
  expect(shown.map((error) => getFriendlyAuthError(error, 'x'))).toEqual(['x', 'x', 'x', ' Code expired ']);
});
