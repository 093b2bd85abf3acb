import readCode from 'jsqr';
import { encodeQrCode } from './encodeQrCode';

/** What a reader's camera sees: each module four pixels wide, with light around the code. */
function read(rows: readonly string[]): string | undefined {
  const side = (rows.length + 8) * 4;
  const pixels = new Uint8ClampedArray(side * side * 4).fill(255);
  for (let at = 0; at < side * side; at += 1) {
    const row = rows[Math.floor(at / side / 4) - 4];
    if (row?.[Math.floor((at % side) / 4) - 4] === '1') pixels.fill(0, at * 4, at * 4 + 3);
  }
  return readCode(pixels, side, side)?.data;
}

test.each([
  { name: 'a short text', text: 'livoza-ticket.1' },
  { name: 'a signed ticket', text: `livoza-ticket.501.77.${'aZ9_-'.repeat(40)}` },
  { name: 'letters beyond the alphabet', text: 'Tarirό · Mbare Musika · 12 €' },
  { name: 'digits alone', text: '0012345678901234567890' },
])('another reader finds $name in its code', ({ text }) => {
  expect(read(encodeQrCode(text))).toBe(text);
});

test('a text that fits no code is refused', () => {
  expect(() => encodeQrCode('x'.repeat(2332))).toThrow('This ticket is too long');
});
