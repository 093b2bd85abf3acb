import { passwordRow } from './passwordRow';

const NEUTRAL = 'Manage how you sign in to Livoza.';

test.each([
  { name: 'nothing known', auth: null, title: 'Password', says: NEUTRAL },
  { name: 'neither', auth: { provider: 'google' }, title: 'Password', says: NEUTRAL },
  { name: 'own password', auth: { has_password: true, provider: 'email' }, title: 'Change password', says: 'Use your' },
  {
    name: 'both ways in',
    auth: { has_password: true, can_set_password: true, provider: ' GOOGLE ' },
    title: 'Change password',
    says: 'Password login is enabled. Google sign-in will still work.',
  },
  {
    name: 'only Apple',
    auth: { can_set_password: true, provider: 'apple' },
    title: 'Add password',
    says: 'This account currently uses Apple sign-in. Add a password and keep using Apple too.',
  },
  { name: 'an unnamed provider', auth: { can_set_password: true }, title: 'Add password', says: 'Add a password to' },
])('$name: $title', ({ auth, title, says }) => {
  const row = passwordRow(auth);
  expect([row.title, row.subtitle.startsWith(says)]).toEqual([title, true]);
});
