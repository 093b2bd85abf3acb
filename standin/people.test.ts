import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { myProfile } from '../src/services/api/profileReplies';
import { PROFILE_OPTIONS } from './profileOptions';
import { plantSeed } from './seeds';
import { type Standin, startStandin } from './server';
import { asStored } from './storedTexts';
import { PICTURE, TestPhone } from './testPhone';

let standin: Standin;
let tendai: TestPhone;

beforeEach(async () => {
  standin = await startStandin({ world: plantSeed('harare'), port: 0 });
  tendai = await new TestPhone(standin).signIn('tendai@livoza.example');
});

afterEach(() => standin.close());

const phoneOf = (name: string): Promise<TestPhone> => new TestPhone(standin).signIn(`${name}@livoza.example`);
/**
 * Looks in the world of the current test, so it can only be called once that is planted. A name
 * that nobody has gives 0, not an error.
 */
const idOf = (name: string): number =>
  standin.world.members.find(({ email }) => email === `${name}@livoza.example`)?.id ?? 0;

type Photos = { id: number; url: string; moderation_status: string; replacement: unknown }[];
type Feed = { profiles: { user_id: number; distance_km: number }[]; has_more: boolean; relaxation: object };

test('every planted profile is one that the service itself would accept, and has its pictures', async () => {
  // Interests, questions and pictures are checked for all members. Only those with an address and
  // a bio go on to the saving.
  for (const { id, email, profile, photos } of standin.world.members) {
    expect(PROFILE_OPTIONS.interests).toEqual(expect.arrayContaining(profile.interests));
    // The questions on offer go through asStored first, because they are compared with questions
    // as the members hold them.
    const questions = asStored(PROFILE_OPTIONS.prompts);
    expect(questions).toEqual(expect.arrayContaining(profile.prompts.map(({ question }) => question)));
    for (const { picture } of photos) expect(existsSync(join(__dirname, 'photos', `${picture}-full.jpg`))).toBe(true);
    expect(photos.length).toBeGreaterThan(0);
    // Without an address there is nobody to sign in as, and a profile without a bio isn't put
    // through the saving.
    if (!email || !profile.bio) continue;
    const phone = await new TestPhone(standin).signIn(email);
    // The reply is turned into the app's own form of a profile and sent back unchanged, so a 200
    // shows that the planted values pass the rules for saving.
    const own = myProfile(await phone.ask('GET', '/profiles/me')) ?? {};
    // The id is there for the failure message, which then tells whose profile was refused.
    expect({ id, reply: await phone.send('PUT', '/profiles/me', own) }).toMatchObject({ reply: { status: 200 } });
  }
});

test('a saved profile is the profile read back; others see it without the hidden answers', async () => {
  const own = await tendai.ask<{ photo_urls: string[] }>('GET', '/profiles/me');
  // Reversed, so that the comparisons below also prove that the order of the photos is saved.
  // Spreading first leaves the array in `own` as it was read.
  const photo_urls = [...own.photo_urls].reverse();
  await tendai.ask('PUT', '/profiles/me', { ...own, bio: 'New in Mutare.', religion: 'Spiritual', photo_urls });
  await tendai.ask('PATCH', '/profiles/me/visibility', { show_religion: false });
  const changed = { bio: 'New in Mutare.', photo_urls };
  // Hiding an answer doesn't erase it: its owner still reads 'Spiritual', while Rudo gets null for
  // the same field of the same profile.
  expect(await tendai.ask('GET', '/profiles/me')).toMatchObject({ ...changed, religion: 'Spiritual' });
  const rudo = await phoneOf('rudo');
  expect(await rudo.ask('GET', '/profiles/1')).toMatchObject({ ...changed, religion: null });
});

test('a draft of the wizard keeps what its member hid', async () => {
  const profile = standin.world.members.find(({ email }) => email === 'tendai@livoza.example')?.profile;
  // Written straight into the service's data, which makes the profile a draft without going
  // through the earlier steps of the wizard.
  if (profile) profile.status = 'draft';
  // The wizard says showReligion where the profile says show_religion. Both the answer and the
  // wish to hide it have to survive the way through the draft.
  const values = { religion: 'Spiritual', showReligion: false };
  await tendai.ask('PATCH', '/profiles/me/onboarding-draft', { step: 9, values });
  expect(await tendai.ask('GET', '/profiles/me')).toMatchObject({ religion: 'Spiritual', show_religion: false });
});

// Each row spoils one thing in a profile that is otherwise as planted, so that the reason can be
// pinned to it. Somebody born on 1 January seventeen years back turns 17 this year, so that row
// stays under 18 on whatever day it runs.
test.each([
  ['a number in disguise', { bio: 'Call (077) 123-4567' }, "Phone numbers aren't allowed on profiles."],
  ['a handle', { bio: 'find me @tendai_m' }, "Social media handles, links and email addresses aren't allowed"],
  ['too young', { dob: `${new Date().getFullYear() - 17}-01-01` }, 'You must be 18 or older'],
  ['too few interests', { interests: ['Music'] }, 'Choose at least 3 interests.'],
  ['a year without a school', { university: null, class_year: 'Senior' }, 'School or institution is required'],
])('a profile is refused with the reason: %s', async (_name, changes, reason) => {
  const own = await tendai.ask('GET', '/profiles/me');
  // A row may give just a part of a longer reason, as toContain is enough, but the 400 has to
  // stand right in front of it.
  expect(await tendai.refusal('PUT', '/profiles/me', { ...own, ...changes })).toContain(`400 ${reason}`);
  // A refused save must leave nothing behind, not even those fields that were fine.
  expect(await tendai.ask('GET', '/profiles/me')).toMatchObject(own);
});

test('a photo is uploaded once however often it is finalized, and a replacement waits for its check', async () => {
  // Goes through a whole upload: open a session, send the bytes, finalize. `more` is sent with the
  // opening and with the finalizing, because the finalize route reads replaces_photo_id from its
  // own body.
  const upload = async (more: object = {}) => {
    const session = await tendai.ask<{ upload_id: number; upload_url: string }>('POST', '/profiles/me/photos/uploads', {
      mime_type: 'image/jpeg',
      ...more,
    });
    const finalize = `/profiles/me/photos/uploads/${session.upload_id}/finalize`;
    // Finalizing before the bytes have arrived is refused, but must not spoil the session, which
    // is used again right after.
    expect(await tendai.refusal('POST', finalize, more)).toBe('409 Photo still uploading');
    await tendai.send('PUT', session.upload_url, PICTURE, { 'content-type': 'image/jpeg' });
    const photo = await tendai.ask<{ id: number; url: string }>('POST', finalize, more);
    // The second call finds the photo by its picture and gives the same id, so an app that tries
    // again gets no double.
    expect(await tendai.ask('POST', finalize, more)).toEqual(photo);
    return photo;
  };
  const list = () => tendai.ask<Photos>('GET', '/profiles/me/photos');

  const added = await upload();
  const photos = await list();
  // A new photo goes to the end and needs 2500 ms to be checked, so a list that is asked for at
  // once still has it as 'processing'.
  expect(photos.at(-1)).toMatchObject({ ...added, moderation_status: 'processing' });

  // While checks are held no photo counts as checked, however much time passes, so the replacement
  // is sure to be waiting still at the next list.
  await tendai.ask('POST', '/standin/checks', { photo: 'held' });
  const successor = await upload({ replaces_photo_id: photos[0]?.id });
  // The old photo keeps its place and carries the news about its successor.
  expect((await list())[0]).toMatchObject({ replacement: { photo_id: successor.id, status: 'checking' } });
  for (const photo of standin.world.members[0]?.photos ?? []) photo.checkedAt = '';
  // The verdict by itself moves nothing. The list that follows settles it and puts the successor
  // in position 0, and the note goes away with the old photo.
  await tendai.ask('POST', '/standin/checks', { photo: 'approved' });
  expect((await list())[0]).toMatchObject({ ...successor, replacement: null });

  // The ids are gathered before the first deletion, so the loop isn't disturbed by a list that
  // shrinks. One photo is left over for the refusal below.
  for (const { id } of (await list()).slice(1)) await tendai.ask('DELETE', `/profiles/me/photos/${id}`);
  expect(await tendai.refusal('DELETE', `/profiles/me/photos/${successor.id}`)).toContain('needs at least one photo');
});

test('the feed leaves out whoever is known, filters, and widens when hardly anybody is left', async () => {
  // The body is spread after the limit and can override it: {} asks for 30 profiles, { limit: 4 }
  // for 4.
  const feed = (body: object) => tendai.ask<Feed>('POST', '/matching/feed', { limit: 30, ...body });
  const everybody = await feed({});
  const ids = everybody.profiles.map(({ user_id }) => user_id);
  // arrayContaining with a single id, negated, says that this id isn't in the list.
  expect(ids).not.toEqual(expect.arrayContaining([idOf('rudo')]));
  expect(ids).not.toEqual(expect.arrayContaining([idOf('simba')]));

  const first = await feed({ limit: 4 });
  expect(first.has_more).toBe(true);
  // Leaving out the first four has to give places 4 to 7 of the full list, which also shows that
  // the order stays the same from one request to the next.
  const next = await feed({ limit: 4, exclude_mode: 'held', exclude_ids: ids.slice(0, 4) });
  expect(next.profiles.map(({ user_id }) => user_id)).toEqual(ids.slice(4, 8));

  const near = await feed({ max_distance_km: 50 });
  expect(near.profiles.every(({ distance_km }) => distance_km <= 50)).toBe(true);
  const rare = await feed({ religion: 'Sikh' });
  // Too few people match, so the religion is dropped from the filter and named in the reply, and
  // as many profiles come back as without it.
  expect(rare.relaxation).toEqual({ applied: true, relaxed_fields: ['religion'], reason: 'low_result_backfill' });
  expect(rare.profiles).toHaveLength(ids.length);
});

test('a like that is returned makes a match on both phones; one that is not can be taken back', async () => {
  // Danai connects before the swipe, so that the phone is already listening when the match is
  // announced.
  const danai = await (await phoneOf('danai')).connect();
  const likes = await tendai.ask<{ count: number }>('GET', '/matching/liked-you');
  const swipe = { target_id: idOf('danai'), action: 'like' };
  const made = await tendai.ask<{ match_id: number; swipe_id: number }>('POST', '/matching/swipe', swipe);
  expect(made).toMatchObject({ match: true, match_id: expect.any(Number) });
  expect(await danai.hear('match')).toMatchObject({ match_id: made.match_id });
  // Danai's like was waiting in this list. Once it is returned it has become a match, hence one
  // fewer.
  expect(await tendai.ask('GET', '/matching/liked-you')).toMatchObject({ count: likes.count - 1 });
  expect(await tendai.refusal('POST', '/matching/swipe', swipe)).toBe('409 Already swiped');
  // A swipe that made a match is final, unlike the pass below.
  expect(await tendai.refusal('DELETE', `/matching/swipe/${made.swipe_id}`)).toContain("can't be undone");

  const other = { target_id: idOf('anesu'), action: 'pass' };
  const pass = await tendai.ask<{ swipe_id: number }>('POST', '/matching/swipe', other);
  await tendai.ask('DELETE', `/matching/swipe/${pass.swipe_id}`);
  // Once the pass is taken back, the same person can be swiped again. That makes a swipe with an
  // id of its own, which is why the old id is still not found afterwards.
  expect(await tendai.ask('POST', '/matching/swipe', other)).toMatchObject({ match: false });
  expect(await tendai.refusal('DELETE', `/matching/swipe/${pass.swipe_id}`)).toBe('404 Swipe not found');
});

test('an answered reach-out opens a chat with both messages', async () => {
  type Likes = { likes: { gold_reach_out_id: number | null }[] };
  const { likes } = await tendai.ask<Likes>('GET', '/matching/liked-you');
  // Likes without a reach-out have null here and are passed over; the first one that has an id is
  // used.
  const path = `/matching/gold-reach-outs/${likes.find((like) => like.gold_reach_out_id)?.gold_reach_out_id}`;
  const shamiso = await phoneOf('shamiso');
  expect(await shamiso.ask('GET', path)).toMatchObject({ role: 'sender', status: 'pending', match_id: null });
  const answer = { message: 'A band it is.', client_id: 'gold-1' };
  const record = await tendai.ask<{ match_id: number }>('POST', `${path}/reply`, answer);
  // The same client_id gives the same record again, so a repeated answer adds no message: the chat
  // below must hold exactly two, the reach-out first.
  expect(await tendai.ask('POST', `${path}/reply`, answer)).toEqual(record);
  expect(await shamiso.ask('GET', `/messages/${record.match_id}`)).toMatchObject([
    { body: expect.stringContaining('I sing') },
    { body: 'A band it is.' },
  ]);
});

test('Daily asks first, introduces then, and a request that is accepted begins a chat', async () => {
  type Today = { introductions: { id: number; profile: { user_id: number } }[] };
  type Quiz = { questions: { id: string; options: string[] }[] };
  const simba = await phoneOf('simba');
  // Until the quiz is done, nobody is introduced.
  expect(await simba.ask('GET', '/daily/today')).toMatchObject({ quiz_completed: false, introductions: [] });
  const { questions } = await simba.ask<Quiz>('GET', '/daily/quiz');
  // The first option of each question, under the question's id, makes a complete set of answers
  // without the test knowing the questions.
  const answers = Object.fromEntries(questions.map(({ id, options }) => [id, options[0]]));
  expect(await simba.ask('PUT', '/daily/quiz', { answers })).toMatchObject({ completed: true, answers });

  // Members of other ages come first in the world, and don't take these places.
  const [first] = (await simba.ask<Today>('GET', '/daily/today?min_age=24&max_age=26')).introductions;
  await simba.ask('POST', `/daily/introductions/${first?.id}/reach-out`, { message: 'Muriwo?' });
  // The address to sign in with comes from the world, found by the id of the person who was
  // introduced.
  const person = standin.world.members.find(({ id }) => id === first?.profile.user_id);
  const phone = await new TestPhone(standin).signIn(person?.email ?? '');
  expect(await phone.ask('GET', '/daily/incoming')).toMatchObject([{ id: first?.id, message: 'Muriwo?' }]);
  const { match_id } = await phone.ask<{ match_id: number }>('POST', `/daily/introductions/${first?.id}/accept`);
  // Accepting uses the request up: it leaves the incoming list, and its text becomes the first
  // message of the chat.
  expect(await phone.ask('GET', '/daily/incoming')).toEqual([]);
  expect(await simba.ask('GET', `/messages/${match_id}`)).toMatchObject([{ body: 'Muriwo?' }]);
});
