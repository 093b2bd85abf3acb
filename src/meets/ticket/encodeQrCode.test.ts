import { createHash } from 'node:crypto';
import { encodeQrCode } from './encodeQrCode';

const TEXT = 'Livoza ticket 501. '.repeat(130);

/** Sums of the codes that another encoder draws, each the longest or the shortest text of its version. */
test.each([
  { version: 1, letters: 14, sum: 'f0d70539020f31ec', why: 'no alignment marks' },
  { version: 2, letters: 15, sum: '341d355854905e38', why: 'the first with one' },
  { version: 7, letters: 122, sum: 'f92dac8375e87c90', why: 'tells its version' },
  { version: 10, letters: 200, sum: '9cb35f2dc530f603', why: 'a longer count, and blocks of two lengths' },
  { version: 32, letters: 1538, sum: 'aa8be07d08ca9905', why: 'marks at other distances' },
  { version: 40, letters: 2331, sum: 'e684f2fa277af803', why: 'the longest text of all' },
])('version $version: $why', ({ version, letters, sum }) => {
  const rows = encodeQrCode(TEXT.slice(0, letters));
  expect(rows).toHaveLength(17 + 4 * version);
  expect(createHash('sha256').update(rows.join('\n')).digest('hex').slice(0, 16)).toBe(sum);
});

test('letters beyond the alphabet are drawn as their bytes; a text that fits no code is refused', () => {
  // 14 bytes fill version 1.
  expect([encodeQrCode('12345678901€'), encodeQrCode('123456789012€')].map((rows) => rows.length)).toEqual([21, 25]);
  expect(() => encodeQrCode(`${TEXT.slice(0, 2330)}€`)).toThrow('too long');
});
