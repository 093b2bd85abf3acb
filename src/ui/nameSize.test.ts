/*
 * Checks how far a name of size 30 shrinks, by its length, its longest word, its share of the line
 * and the floor of 0.6.
 */
import { nameSize } from './nameSize';

// The 22-letter word would fit by length, 22 / 22, but may not break: 19 / 22 of 30 gives 26. On
// half a line, 13 letters get 9.5 / 13, which gives 22.
test.each([
  { name: 'Ruvarashe, 28', fontSize: 30 },
  { name: 'Rufaro Nyasha Chiedza Ropafadzo', fontSize: 21 },
  { name: 'one word as long, which has nowhere to break', fontSize: 18, given: 'Tinotendaishemukundakwashemwari' },
  { name: 'a short name with a long word in it', fontSize: 26, given: 'Tinotendaishemukundakw' },
  { name: 'never too small to read', fontSize: 18, given: 'a'.repeat(60) },
  { name: 'beside a photo, where it has half the room', fontSize: 22, given: 'Tinotenda, 31', share: 0.5 },
])('$name', ({ name, given = name, share, fontSize }) => {
  expect(nameSize(given, { fontSize: 30, lineHeight: 36, share }).fontSize).toBe(fontSize);
});
