import { resolveAppDestination, usableInboxActions } from './appDestination';

jest.mock('../config', () => ({ WEB_HOSTS: ['livoza.example', 'help.livoza.example'] }));

const route = (routeName: string, params?: object) => ({ kind: 'route', routeName, ...(params && { params }) });
const link = (url: string) => ({ open: 'url', url });

test.each<{ destination: unknown; options?: { exploreHidden: boolean }; result: unknown }>([
  { destination: { open: 'discover' }, result: route('Home', { screen: 'Explore' }) },
  { destination: { open: 'discover' }, options: { exploreHidden: true }, result: route('Home', { screen: 'Daily' }) },
  { destination: { open: 'edit_profile', section: null }, result: route('EditProfile') },
  { destination: { open: 'edit_profile', section: 'photos' }, result: route('EditProfile', { section: 'photos' }) },
  { destination: { open: 'edit_profile', section: 'name' }, result: null },
  { destination: { open: 'edit_profile', section: 0 }, result: null },
  { destination: { open: 'inbox_thread', thread_id: ' 42 ' }, result: route('CommunicationThread', { threadId: 42 }) },
  { destination: { open: 'inbox_thread', thread_id: '4.2' }, result: null },
  { destination: { open: 'chat', match_id: 7 }, result: route('Chat', { matchId: 7 }) },
  { destination: { open: 'chat', match_id: ' ' }, result: null },
  { destination: { open: 'chat', match_id: true }, result: null },
  { destination: { open: 'chat' }, result: null },
  { destination: { open: 'constructor' }, result: null },
  { destination: 'chat', result: null },
  { destination: null, result: null },
])('$destination leads to $result', ({ destination, options, result }) => {
  expect(resolveAppDestination(destination, options)).toEqual(result);
});

test.each([
  { url: ' HTTPS://Help.Livoza.example/Path?a=1 ', allowed: true },
  { url: 'https://livoza.example', allowed: true },
  { url: 'http://livoza.example/', allowed: false },
  { url: 'https://livoza.example:8443/', allowed: false },
  { url: 'https://livoza.example@evil.example/', allowed: false },
  { url: 'https://livoza.example\\@evil.example/', allowed: false },
  { url: 'https://livoza.example.evil.example/', allowed: false },
  { url: 'https://other.livoza.example/', allowed: false },
  { url: 'https:///livoza.example', allowed: false },
])('the link "$url" opens: $allowed', ({ url, allowed }) => {
  expect(resolveAppDestination(link(url))).toEqual(allowed ? { kind: 'url', url: url.trim() } : null);
});

test('a thread shows its first two buttons that lead somewhere', () => {
  const daily = { label: ' Daily ', style: 'Secondary', destination: { open: 'daily' } };
  const chat = { label: 'Chat', style: 'secondary', destination: { open: 'chat', match_id: 1 } };
  const unusable = [null, { ...daily, label: ' ' }, { ...daily, destination: { open: 'moon' } }];
  expect(usableInboxActions([...unusable, daily, chat, daily])).toEqual([
    { label: 'Daily', style: 'primary', destination: route('Home', { screen: 'Daily' }) },
    { label: 'Chat', style: 'secondary', destination: route('Chat', { matchId: 1 }) },
  ]);
  expect(usableInboxActions(undefined)).toEqual([]);
});
