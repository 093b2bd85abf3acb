/*
 * Covers repeated escaping, the limit on passes, and entities that must stay as they were written.
 */
import { decodeHtmlEntities } from './htmlEntities';

test.each([
  { text: '&#65;&#x42;&AMP;&nbsp;&hellip;', decoded: 'AB& …' },
  { text: '&amp;amp;amp;lt;3', decoded: '<3' },
  { text: '&amp;lt;', maxPasses: 1, decoded: '&lt;' },
  { text: '&#128512; &#12ab;', decoded: '😀 \f' },
  { text: '&#X41; &copy; &#1114112; &#ab; R&B; AT&T', decoded: '&#X41; &copy; &#1114112; &#ab; R&B; AT&T' },
  { text: undefined, decoded: '' },
])('$text reads $decoded', ({ text, maxPasses, decoded }) => {
  // A case without maxPasses hands over undefined, which selects the default of 20.
  expect(decodeHtmlEntities(text, maxPasses)).toBe(decoded);
});
