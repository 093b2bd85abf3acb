import { nameSize } from './nameSize';

test.each([
  { name: 'Ruvarashe, 28', fontSize: 30 },
  { name: 'Rufaro Nyasha Chiedza Ropafadzo', fontSize: 21 },
  { name: 'one word as long, which has nowhere to break', fontSize: 18, given: 'Tinotendaishemukundakwashemwari' },
  { name: 'a short name with a long word in it', fontSize: 26, given: 'Tinotendaishemukundakw' },
  { name: 'never too small to read', fontSize: 18, given: 'a'.repeat(60) },
])('$name', ({ name, given = name, fontSize }) => {
  expect(nameSize(given, { fontSize: 30, lineHeight: 36 }).fontSize).toBe(fontSize);
});
