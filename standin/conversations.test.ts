import { plantSeed } from './seeds';
import { type Standin, startStandin } from './server';
import { PICTURE, TestPhone } from './testPhone';

let standin: Standin;
let tendai: TestPhone;
let rudo: TestPhone;

// A new server and new sessions for each test, because the tests block, unmatch and delete, which
// would spoil a shared world.
beforeEach(async () => {
  standin = await startStandin({ world: plantSeed('harare'), port: 0 });
  tendai = await new TestPhone(standin).signIn('tendai@livoza.example');
  rudo = await new TestPhone(standin).signIn('rudo@livoza.example');
});

afterEach(() => standin.close());

type Messages = { id: number; body: string; read_at: string | null; client_id: string | null }[];

const matchWithRudo = async (): Promise<number> => {
  const matches = await tendai.ask<{ match_id: number; user_id: number }[]>('GET', '/matching/matches/hydrated');
  return matches.find(({ user_id }) => user_id === 2)?.match_id ?? 0;
};

test('a message reaches both members live, is kept once, and its read mark comes back', async () => {
  const match = await matchWithRudo();
  // Both have to be connected before the message goes out: frames go to phones that are there, and
  // delivered_at is set only when the recipient is connected at that moment.
  await Promise.all([tendai.connect(), rudo.connect()]);

  tendai.tell({ type: 'typing', target_id: 2, match_id: match });
  expect(await rudo.hear('typing')).toMatchObject({ from: 1 });

  const text = { body: 'See you at the blue door', client_id: 'local-1' };
  const sent = await tendai.ask<{ id: number }>('POST', `/messages/${match}`, text);
  // The same client_id again, as from a phone that missed the first answer. Getting the same id
  // back shows that the message was found and not added a second time.
  const again = await tendai.ask<{ id: number }>('POST', `/messages/${match}`, text);
  expect(again.id).toBe(sent.id);
  const frame = { match_id: match, message_id: sent.id, client_id: 'local-1', body: text.body, from: 1 };
  expect(await rudo.hear('message')).toMatchObject({ ...frame, delivered_at: expect.any(String) });
  expect(await tendai.hear('message_sent')).toMatchObject(frame);

  // One and not two, which confirms that the repeated post added nothing.
  expect(await rudo.ask('GET', '/matching/badge-counts')).toMatchObject({ unread_count: 1 });
  await rudo.ask('PATCH', `/messages/${match}/read`);
  expect(await tendai.hear('messages_read')).toMatchObject({ match_id: match, read_at: expect.any(String) });
  expect(await rudo.ask('GET', '/matching/badge-counts')).toMatchObject({ unread_count: 0 });

  await rudo.ask('PUT', `/messages/${match}/${sent.id}/reaction`, { emoji: '🔥' });
  // "mine" is false because the list is written for the phone that hears it, and the other member
  // reacted.
  const reactions = [{ emoji: '🔥', count: 1, mine: false }];
  expect(await tendai.hear('message_reaction')).toMatchObject({ message_id: sent.id, reactions });

  // Deleting hides the message from the member who deletes it; the other one can still read it.
  await tendai.ask('DELETE', `/messages/${match}/${sent.id}`);
  expect(await tendai.refusal('GET', `/messages/${match}/${sent.id}`)).toBe('404 Message not found');
  expect(await rudo.ask('GET', `/messages/${match}/${sent.id}`)).toMatchObject({ body: text.body });
});

test('pages go back from a message and on from another, reactions included', async () => {
  const match = await matchWithRudo();
  const all = await tendai.ask<Messages>('GET', `/messages/${match}?limit=200`);
  const ids = all.map(({ id }) => id);
  const pageIds = async (query: string) =>
    (await tendai.ask<Messages>('GET', `/messages/${match}?${query}`)).map(({ id }) => id);

  // Pages run from old to new, so the page without a starting point holds the newest five.
  expect(await pageIds('limit=5')).toEqual(ids.slice(-5));
  // The named message itself is left out. With ids 1 to 20, before_id is 16 and the page holds 11
  // to 15; in the next check since_id is 18 and leaves 19 and 20.
  expect(await pageIds(`limit=5&before_id=${ids.at(-5)}`)).toEqual(ids.slice(-10, -5));
  expect(await pageIds(`limit=200&since_id=${ids.at(-3)}`)).toEqual(ids.slice(-2));

  const before = new Date().toISOString();
  // Times count in whole milliseconds. Without the pause the reaction could carry the same time as
  // `before` and not count as later.
  await new Promise((resolve) => setTimeout(resolve, 5));
  await rudo.ask('PUT', `/messages/${match}/${ids[0]}/reaction`, { emoji: '👀' });
  // The oldest message comes back although it lies far before since_id, because its reactions
  // changed after `before`. The newest comes by its id alone.
  expect(await pageIds(`limit=200&since_id=${ids.at(-2)}&reactions_since=${before}`)).toEqual([ids[0], ids.at(-1)]);
});

test('a photo goes to its signed address first and is shown to both', async () => {
  const match = await matchWithRudo();
  const upload = await tendai.ask<{ upload_id: number; upload_url: string }>('POST', '/messages/image-uploads', {
    mime_type: 'image/jpeg',
  });
  // Sent twice with the same client_id: the first attempt, before the picture is there, is
  // refused, and this must not keep the second from going through.
  const photo = { body: 'file:///x.jpg', message_type: 'image', image_upload_id: upload.upload_id, client_id: 'p' };
  expect(await tendai.refusal('POST', `/messages/${match}`, photo)).toBe('409 Upload not found in storage yet');
  const put = (url: string) => tendai.send('PUT', url, PICTURE, { 'content-type': 'image/jpeg' });
  // One character more at the end and the signature no longer fits. The unchanged address works
  // right after.
  expect((await put(`${upload.upload_url}x`)).status).toBe(403);
  expect((await put(upload.upload_url)).status).toBe(200);

  const sent = await tendai.ask<{ body: string; message_type: string }>('POST', `/messages/${match}`, photo);
  expect(sent.message_type).toBe('image');
  // The phone's local path in the body has been replaced by an address that gives the same bytes
  // to the other member.
  expect((await rudo.send('GET', sent.body)).body).toEqual(PICTURE);

  const sticker = await tendai.ask<{ body: string }>('POST', `/messages/${match}`, { body: 'x', sticker_id: 2 });
  expect(sticker.body).toMatch(/\/stickers\/mazita\/sadza\.webp$/);
  expect((await rudo.send('GET', sticker.body)).status).toBe(200);
  // Photo and sticker make two unread messages, and the preview describes the later one.
  expect(await rudo.ask('GET', '/matching/matches')).toMatchObject([{ last_message: 'Sent a sticker', unread: 2 }]);
});

test('a block or an unmatch ends the conversation for both, in the words that the app waits for', async () => {
  const match = await matchWithRudo();
  const matches = await tendai.ask<{ match_id: number }[]>('GET', '/matching/matches');
  const other = matches.map(({ match_id }) => match_id).find((id) => id !== match);
  await rudo.connect();

  await tendai.ask('POST', '/blocks', { blocked_id: 2, reason: 'blocked_from_profile' });
  expect(await rudo.hear('match_removed')).toMatchObject({ match_id: match });
  // The blocked member gets a different refusal for each: writing says that there is a block,
  // while the profile looks as if it didn't exist.
  expect(await rudo.refusal('POST', `/messages/${match}`, { body: 'Hello?' })).toBe('403 User blocked');
  expect(await rudo.refusal('GET', '/profiles/1')).toBe('404 Profile not found');
  expect(await rudo.ask('GET', '/blocks/relationships')).toMatchObject({ blocked_ids: [], blocked_by_ids: [1] });

  await tendai.ask('POST', `/account/matches/${other}/unmatch`);
  expect(await tendai.refusal('GET', `/messages/${other}`)).toBe('410 Match is no longer active');
  // 410 is for a match that has ended, 404 for an id that was no match of this member.
  expect(await tendai.refusal('GET', '/messages/77')).toBe('404 Match not found');
  // With `since` set to now, only the ids that the phone names as known can bring the ended
  // matches into the answer.
  const known = `known_match_ids=${match},${other}&since=${new Date().toISOString()}`;
  expect(await tendai.ask('GET', `/matching/matches/summary-delta?${known}`)).toMatchObject({
    removed_match_ids: [match, other],
  });
});

test('the inbox keeps questions with their photos, and refuses answers to what is told to everybody', async () => {
  const staged = (await tendai.sendPicture('/communications/attachments')).body as { attachment_path: string };
  const thread = await tendai.ask<{ id: number; messages: { attachment_url: string }[] }>(
    'POST',
    '/communications/support',
    { subject: 'My badge', body: '', ...staged },
  );
  expect((await tendai.send('GET', thread.messages[0]?.attachment_url ?? '')).body).toEqual(PICTURE);

  await tendai.connect();
  // Taken as the starting point, so the test doesn't depend on how many unread threads the seed
  // holds.
  const unread = await tendai.ask<{ communications_unread_count: number }>('GET', '/matching/badge-counts');
  // The subject is that of the question, and the answer lands in the same thread, as the id below
  // shows.
  await tendai.ask('POST', '/standin/inbox', { member: 1, subject: 'My badge', body: 'It is on its way.' });
  await tendai.hear('communication');
  const threads = await tendai.ask<{ id: number; user_unread_count: number }[]>('GET', '/communications/threads');
  expect(threads[0]).toMatchObject({ id: thread.id, user_unread_count: 1, last_message_preview: 'It is on its way.' });
  await tendai.ask('POST', `/communications/threads/${thread.id}/read`);
  expect(await tendai.ask('GET', '/matching/badge-counts')).toMatchObject(unread);

  // Found in the world by its flag, since its id isn't fixed here.
  const broadcast = standin.world.threads.find(({ repliesAllowed }) => !repliesAllowed)?.id;
  expect(await tendai.refusal('POST', `/communications/threads/${broadcast}/reply`, { body: 'Hi' })).toBe(
    '403 This broadcast does not accept replies.',
  );
  expect((await rudo.send('GET', `/communications/threads/${thread.id}`)).status).toBe(404);
});
