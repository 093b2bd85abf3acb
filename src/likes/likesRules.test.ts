import { formatLikesDisplayName } from './likesRules';

test.each([
  { name: ' mary-jane   smith ', shown: 'Mary-Jane' },
  { name: 'o’neil', shown: 'O’Neil' },
  { name: "O'BRIEN", shown: "O'BRIEN" },
  { name: 'McKay Moyo', shown: 'McKay' },
  { name: 'd&#39;arc', shown: "D'Arc" },
  { name: ' ', shown: 'Someone' },
  { name: null, shown: 'Someone' },
])('"$name" is shown as $shown', ({ name, shown }) => {
  expect(formatLikesDisplayName(name)).toBe(shown);
});
