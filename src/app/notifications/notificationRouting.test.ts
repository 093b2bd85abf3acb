import { buildNotificationNavigationTarget, buildNotificationRefreshEvent } from './notificationRouting';

const TOKEN = 'request-1';
const tab = (screen: string) => ({ routeName: 'Home', params: { screen } });
const fresh = { freshnessSource: 'notification_open', freshnessToken: TOKEN };

test.each<{ name: string; data: Record<string, unknown>; target: object | null }>([
  {
    name: 'a message, its numbers as texts',
    data: { type: 'message', match_id: '12', sender_id: '5', message_id: '900', name: ' Farai ' },
    target: { routeName: 'Chat', params: { matchId: 12, userId: 5, expectedMessageId: 900, name: 'Farai', ...fresh } },
  },
  {
    name: 'a nudge without a sender',
    data: { type: 'match_nudge', match_id: 12, user_id: 6, message_id: 'x', name: 7 },
    target: { routeName: 'Chat', params: { matchId: 12, userId: 6, ...fresh } },
  },
  {
    name: 'a new match, whose chat the service sends the member to',
    data: { type: 'match', destination: { open: 'chat', match_id: 12 }, match_id: '12', user_id: 6, name: 'Farai' },
    target: { routeName: 'Chat', params: { matchId: 12, userId: 6, name: 'Farai', ...fresh } },
  },
  {
    name: 'a sender who is left empty',
    data: { destination: { open: 'chat', match_id: 12 }, sender_id: '', user_id: '6' },
    target: { routeName: 'Chat', params: { matchId: 12, userId: 6, ...fresh } },
  },
  {
    name: 'a chat with somebody else than the notification is about',
    data: { type: 'like', destination: { open: 'chat', match_id: 12 }, match_id: 13, user_id: 6, name: 'Farai' },
    target: { routeName: 'Chat', params: { matchId: 12, ...fresh } },
  },
  { name: 'a message of no match', data: { type: 'message', match_id: '' }, target: tab('Matches') },
  { name: 'a match', data: { type: 'match', match_id: 3 }, target: tab('Matches') },
  { name: 'a like', data: { type: 'like' }, target: tab('Likes') },
  { name: 'a removed photo', data: { type: 'photo_rejected' }, target: tab('Profile') },
  {
    name: 'a date',
    data: { type: 'date_slot', date_id: '8' },
    target: { routeName: 'DateSlot', params: { dateId: 8 } },
  },
  { name: 'a date without its id', data: { type: 'date_slot', date_id: 0 }, target: null },
  {
    name: 'a free evening',
    data: { type: 'date_slot_free', slot_at: '2031-01-01T18:00:00Z', city: 4 },
    target: { routeName: 'DateFind', params: { slotAt: '2031-01-01T18:00:00Z' } },
  },
  {
    name: 'an inbox thread',
    data: { type: 'communication', thread_id: '31' },
    target: { routeName: 'CommunicationThread', params: { threadId: 31 } },
  },
  {
    name: 'the inbox, for a thread that can’t be',
    data: { type: 'communication', thread_id: ' ' },
    target: { routeName: 'Inbox' },
  },
  {
    name: 'the service’s own choice goes first',
    data: { type: 'like', destination: { open: 'edit_profile', section: 'song' } },
    target: { routeName: 'EditProfile', params: { section: 'song' } },
  },
  {
    name: 'a choice that this version doesn’t know',
    data: { type: 'like', destination: { open: 'moon' } },
    target: tab('Likes'),
  },
  { name: 'news of another kind', data: { type: 'weather' }, target: null },
])('$name', ({ data, target }) => {
  expect(buildNotificationNavigationTarget(data, TOKEN)).toEqual(target && { kind: 'route', ...target });
});

test('only news of matches, likes, messages, Daily and the inbox is for the screens', () => {
  const types = ['message', 'match', 'like', 'daily', 'communication', 'match_nudge', 'photo_rejected', 7];
  expect(types.map((type) => buildNotificationRefreshEvent({ type, match_id: '4' }))).toEqual([
    { type: 'unread_changed', matchId: 4 },
    { type: 'match_created', matchId: 4 },
    { type: 'likes_changed' },
    { type: 'daily_changed' },
    { type: 'communications_changed' },
    null,
    null,
    null,
  ]);
});
