import { getChatPreviewText, getReplyPreviewText, isStickerUrl } from './chatPreview';
import type { DisplayMessage } from './chatTypes';
import { isConversationEndedError, isConversationEndedResponse } from './conversationEnded';
import { dedupeMessagesForRender, latestReactionsChangedAt, sortedList } from './messageRules';
import { applyOwnReaction, normalizeReactions, reactionsKey } from './reactionRules';
import {
  mergeChatMessages,
  normalizeChatSocketMessage,
  resolveOutgoingReceiptState,
  shouldApplyConversationReadReceipt,
} from './socketMessage';

const message = (fields: Partial<DisplayMessage> = {}): DisplayMessage => ({
  id: 501,
  sender: 'me',
  body: 'Mhoro',
  message_type: 'text',
  media_width: null,
  media_height: null,
  delivered_at: null,
  read_at: null,
  created_at: '2026-03-01T10:00:00Z',
  ...fields,
});
const optimistic = (fields: Partial<DisplayMessage> = {}) =>
  message({ id: -7, client_id: 'local-1', pending: true, queued: true, ...fields });
const ids = (messages: readonly DisplayMessage[]) => messages.map(({ id }) => id);

test('a conversation is in order of time, and of ids where times are equal or missing', () => {
  const zoneless = message({ id: 3, created_at: '2026-03-01T10:00:00' });
  const earlierInHarare = message({ id: 9, created_at: '2026-03-01T11:59:59+02:00' });
  const untimed = message({ id: 8, created_at: null });
  const unreadable = message({ id: 6, created_at: 'soon' });
  expect(ids(sortedList([zoneless, optimistic(), earlierInHarare, untimed, unreadable]))).toEqual([6, 8, 9, -7, 3]);
  const inOneBurst = [-1002, -1001].map((id) => message({ id }));
  expect(ids(sortedList(inOneBurst))).toEqual([-1001, -1002]);
});

test('copies of one own message show as one, and an unsent copy never undoes what the service confirmed', () => {
  const confirmed = message({ client_id: 'local-1', read_at: 'R', pending: false, queued: false });
  const fromFastClock = optimistic({ created_at: '2026-03-01T10:05:00Z' });
  for (const copies of [
    [confirmed, fromFastClock],
    [optimistic(), confirmed],
  ]) {
    expect(dedupeMessagesForRender(copies)).toEqual([
      expect.objectContaining({
        id: 501,
        read_at: 'R',
        pending: false,
        queued: false,
        created_at: '2026-03-01T10:00:00Z',
      }),
    ]);
  }
  const theirs = message({ id: 502, sender: 'them', client_id: 'local-1' });
  expect(ids(dedupeMessagesForRender([confirmed, theirs]))).toEqual([501, 502]);
});

describe('live frames', () => {
  const frame = { type: 'message', match_id: 12, message_id: 900, body: 'Hi', created_at: '2026-03-01T10:00:00Z' };

  test.each([
    { name: 'a text for the match', fields: { match_id: '12' }, read: { id: 900, sender: 'them', body: 'Hi' } },
    { name: 'an own one', fields: { type: 'message_sent', client_id: 'c' }, read: { sender: 'me', client_id: 'c' } },
    { name: 'an unknown type', fields: { message_type: 'video' }, read: { message_type: 'text' } },
    {
      name: 'wrong types everywhere',
      fields: { body: 5, client_id: 7, media_width: 'wide', media_height: 0, reply_preview: 'x', read_at: {} },
      read: {
        body: '',
        client_id: null,
        media_width: null,
        media_height: null,
        reply_preview: undefined,
        read_at: null,
      },
    },
    {
      name: 'a quote that no screen can draw',
      fields: { reply_preview: { id: 3, sender_id: 2, body: {} } },
      read: { reply_preview: { id: 3, sender_id: 2, body: '' } },
    },
    { name: 'no message', fields: { type: 'typing' }, read: null },
    { name: 'a fraction as id', fields: { message_id: 2.5 }, read: null },
    { name: 'no match', fields: { match_id: -3 }, read: null },
  ])('$name', ({ fields, read }) => {
    const live = normalizeChatSocketMessage({ ...frame, ...fields });
    expect(live?.message ?? null).toEqual(read && expect.objectContaining(read));
    if (read) expect(live?.matchId).toBe(12);
  });

  test('the confirmation replaces the waiting copy and the echo before it', () => {
    const echo = message({ client_id: null, delivered_at: 'D', reactions: [{ emoji: '🔥', count: 1, mine: false }] });
    const news = message({ client_id: 'local-1', pending: false });
    const merged = mergeChatMessages([optimistic(), echo], [news]);
    expect(merged).toEqual([
      expect.objectContaining({ id: 501, delivered_at: 'D', reactions: echo.reactions, pending: false, queued: false }),
    ]);
    const read = message({ client_id: 'local-1', read_at: 'R' });
    expect(mergeChatMessages([read], [news])).toEqual([expect.objectContaining({ read_at: 'R' })]);
    // Nothing new: the same record, so that nothing is drawn again.
    expect(mergeChatMessages(merged, [news])[0]).toBe(merged[0]);
  });

  test('a frame that leaves things out takes nothing off the message; a page does, which is complete', () => {
    const reply_preview = { id: 400, sender_id: 2, body: 'Where?' };
    const reactions = [{ emoji: '🔥', count: 1, mine: false }];
    const photo = { message_type: 'image', body: 'https://media/1.jpg', media_width: 1080, media_height: 1440 };
    const held = message({ ...photo, reply_to_id: 400, reply_preview, reactions, delivered_at: 'D', created_at: 'C' });
    const echo = normalizeChatSocketMessage({ type: 'message_sent', match_id: 12, message_id: held.id, read_at: 'R' });
    const merged = mergeChatMessages([held], echo ? [echo.message] : []);
    expect(merged).toMatchObject([{ ...held, read_at: 'R' }]);
    // A page may lack the size of a picture, but its frame stays as it is.
    const page = { ...photo, media_width: null, media_height: null, reply_to_id: null, reply_preview: null };
    expect(mergeChatMessages(merged, [message(page)])).toMatchObject([{ ...page, ...photo, reactions }]);
    const removal = { message_type: 'text', body: 'This photo was removed.' };
    expect(mergeChatMessages(merged, [message(removal)])).toMatchObject([removal]);
  });

  test('one that arrives late stands above those that still wait, but below what was refused meanwhile', () => {
    const later = (id: number, second: number, fields: Partial<DisplayMessage> = {}) =>
      optimistic({ id, client_id: `local${id}`, created_at: `2026-03-01T10:00:0${second}Z`, ...fields });
    const held = [optimistic(), later(-8, 1, { failed: true }), later(-9, 2)];
    const arrived = message({ client_id: 'local-1', created_at: '2026-03-01T10:00:05Z' });
    expect(ids(mergeChatMessages(held, [arrived]))).toEqual([-8, 501, -9]);
  });

  test("the other person can't replace my message by sending its client id", () => {
    const mine = message({ client_id: 'local-1' });
    const theirs = message({ id: 502, sender: 'them', client_id: 'local-1' });
    expect(ids(mergeChatMessages([mine], [theirs]))).toEqual([501, 502]);
  });

  test('reactions of an older page lose to those that came live', () => {
    const reactions = [{ emoji: '🔥', count: 1, mine: false }];
    const held = message({ reactions, reactions_changed_at: '2026-03-01T10:05' });
    const page = (reactions_changed_at: string) => message({ reactions: [], reactions_changed_at });
    expect(mergeChatMessages([held], [page('2026-03-01T10:04')])[0]?.reactions).toEqual(reactions);
    expect(mergeChatMessages([held], [page('2026-03-01T10:06')])[0]?.reactions).toEqual([]);
  });
});

test.each([
  { name: 'read beats failed', fields: { read_at: 'R', failed: true }, state: 'read' },
  { name: 'delivered beats pending', fields: { delivered_at: 'D', pending: true }, state: 'delivered' },
  { name: 'failed, though its retry is queued', fields: { failed: true, queued: true }, state: 'failed' },
  { name: 'queued', fields: { queued: true }, state: 'sending' },
  { name: 'accepted', fields: {}, state: 'sent' },
  { name: "the other person's", fields: { sender: 'them', read_at: 'R' }, state: null },
  { name: 'of the system', fields: { message_type: 'system' }, state: null },
] as const)('the mark of a message: $name', ({ fields, state }) => {
  expect(resolveOutgoingReceiptState(message(fields))).toBe(state);
});

test.each([
  { name: 'written at that very moment', fields: {}, applies: true },
  { name: 'written later', fields: { created_at: '2026-03-01T10:00:01Z' }, applies: false },
  { name: 'not sent yet', fields: { id: -7 }, applies: false },
  { name: 'failed', fields: { failed: true }, applies: false },
  { name: 'read before', fields: { read_at: 'R' }, applies: false },
  { name: 'without a time', fields: { created_at: null }, applies: false },
  { name: 'an unreadable receipt', fields: {}, readAt: 'now', applies: false },
])('a read receipt covers a message: $name', ({ fields, readAt = '2026-03-01T10:00:00', applies }) => {
  expect(shouldApplyConversationReadReceipt(message(fields), readAt)).toBe(applies);
});

describe('reactions', () => {
  const mine = { emoji: '❤️', count: 2, mine: true };

  test.each([
    { name: 'another one', from: [mine], emoji: '🔥', key: '❤️:1:0|🔥:1:1' },
    { name: 'taken back, and nobody else had it', from: [{ ...mine, count: 1 }], emoji: null, key: '' },
    { name: 'joining others', from: [{ ...mine, mine: false }], emoji: '❤️', key: '❤️:3:1' },
    { name: 'the first of all', from: null, emoji: '👀', key: '👀:1:1' },
  ])('the member chooses: $name', ({ from, emoji, key }) => {
    expect(reactionsKey(applyOwnReaction(from, emoji))).toBe(key);
  });

  test('damaged entries are skipped', () => {
    const entries = [
      null,
      { emoji: '' },
      { emoji: '🔥', count: 0 },
      { emoji: '🔥', count: 'x' },
      { emoji: '👀', count: '2' },
    ];
    expect(normalizeReactions(entries)).toEqual([{ emoji: '👀', count: 2, mine: false }]);
    expect(normalizeReactions('🔥')).toEqual([]);
  });

  test('the newest known change counts service times only', () => {
    const known = [
      message({ created_at: 'B' }),
      optimistic({ created_at: 'Z' }),
      message({ reactions_changed_at: 'C' }),
    ];
    expect(latestReactionsChangedAt(known)).toBe('C');
    expect(latestReactionsChangedAt([optimistic()])).toBeNull();
  });
});

test.each([
  { url: 'https://x.example/stickers/big-cats/lion_2.webp?v=1', isSticker: true },
  { url: 'https://x.example/chat-images/44/st-a_1.webp', isSticker: true },
  { url: 'https://x.example/chat-images/44/a_1.webp', isSticker: false },
  { url: 'https://x.example/stickers/Cats/lion.webp', isSticker: false },
  { url: 'https://x.example/stickers/cats/lion.webp.png', isSticker: false },
])('$url is a sticker: $isSticker', ({ url, isSticker }) => {
  expect(isStickerUrl(url)).toBe(isSticker);
  expect([getChatPreviewText(url, 'image', 'me'), getChatPreviewText(url, 'image', 'them')]).toEqual(
    isSticker ? ['You sent a sticker', 'Sent a sticker'] : ['You sent a photo', 'Sent a photo'],
  );
  expect(getReplyPreviewText(url, 'image')).toBe(isSticker ? 'Sticker' : 'Photo');
  expect(getChatPreviewText(` ${url}\n`, 'text', 'me')).toBe(url);
});

test.each([
  { status: 404, detail: 'MATCH not found.', ended: true },
  { status: 404, detail: 'User blocked', ended: false },
  { status: 403, detail: 'User blocked!', ended: true },
  { status: 410, detail: ' Match is no longer active ', ended: true },
  { status: '409', detail: 'match not found', ended: true },
  { status: 500, detail: 'match not found', ended: false },
  { status: 404, detail: null, ended: false },
])('$status "$detail" ends the conversation: $ended', ({ status, detail, ended }) => {
  expect(isConversationEndedResponse(status, detail)).toBe(ended);
  expect(isConversationEndedError({ status, message: detail })).toBe(ended);
  expect(isConversationEndedError({ status, detail, message: 'Failed to load messages' })).toBe(ended);
  expect(isConversationEndedError('match not found')).toBe(false);
});
