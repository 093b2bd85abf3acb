/*
 * Plays profile saves against a service whose answers the tests hold back, to pin down what the
 * phone shows, stores and sends while an answer is late, lost or a refusal. A test starts a save,
 * takes its request with `nextSave` or `service.next`, changes something or signs out, and only
 * then answers. A request that was taken no longer counts in `service.waiting()`, so an empty list
 * there means that nothing else has been sent. Reads go to `latestProfile` in the shell, and to
 * the stored record where it matters that a change is kept.
 */
import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { steering } from '../../device/steering';
import { UNREACHABLE } from '../../services/requests/errorText';
import { type HeldService, holdService } from '../../services/requests/scriptedService';
import { getUserProfile } from '../../services/userProfileStore';
import { beginSignOut, nextSave, signInMember } from '../scriptedMember';
import { getShell, showProfile } from '../shellState';
import { onRefreshProfile } from './profileRefresh';
import { onDatingPrefsChange, onKeepChanges, onSaveGender, onSaveProfile, onSaveVisibility } from './profileSaves';

let service: HeldService;
/**
 * Read anew at each call, since a save puts another profile into the shell.
 */
const latest = () => getShell().latestProfile;
/**
 * Gives a refusal's message, or the plain result when the save goes through. It also catches from
 * the start, so a save refused before the test awaits it is no unhandled rejection.
 */
const messageOf = (save: Promise<unknown>) => save.catch((error: Error) => error.message);

beforeEach(async () => {
  service = holdService();
  // `sendWrite` and `onSaveVisibility` warn when a change is refused, which many of these tests
  // bring about.
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await signInMember(finishedProfile());
});

afterEach(() => {
  // A plain flag that `restoreAllMocks` doesn't know of; left on, it would fail the writes of the
  // tests that follow.
  steering.failures.keyValueWrites = false;
  jest.restoreAllMocks();
});

test('a save shows and is stored at once; the answer lands under what changed meanwhile', async () => {
  showProfile(finishedProfile({ photos: ['file:///queue/a.jpg', 'https://media/1.jpg'] }));
  const save = onSaveProfile({ name: 'rudo m', bio: '' });
  const put = await nextSave(service);
  // `sendWrite` awaits the storage before it sends, so once the request is out the stored record
  // can be read without a race.
  expect([latest()?.name, (await getUserProfile(RUDO))?.name]).toEqual(['rudo m', 'rudo m']);
  // An emptied required answer stays, and a file of this phone is never sent.
  expect(put.body).toMatchObject({ name: 'rudo m', bio: 'Baker of bread', photo_urls: ['https://media/1.jpg'] });

  // An upload ends and the member hides an answer while the service thinks.
  const uploaded = ['https://media/a.jpg', 'https://media/1.jpg'];
  // The reply is folded into the profile as it is when the answer comes, not as it was sent. So
  // `show_religion: true` below loses to this hiding, while `show_drinking: false`, which nobody
  // touched meanwhile, lands.
  showProfile({ ...finishedProfile(), ...latest(), photos: uploaded, showReligion: false });
  await put.answer(200, {
    name: 'Rudo M',
    status: 'active',
    show_religion: true,
    show_drinking: false,
    name_change_available_at: '2031-01-01',
  });
  expect(await save).toBe(true);
  expect(latest()).toMatchObject({
    name: 'Rudo M',
    nameChangeAvailableAt: '2031-01-01',
    photos: uploaded,
    showReligion: false,
    showDrinking: false,
  });
  expect(await getUserProfile(RUDO)).toMatchObject({ name: 'Rudo M', photos: uploaded });
});

test('what an editor will save in a moment outlives a crash, and is taken back when it is refused', async () => {
  // The second call replaces the first: "Call" is dropped, the bio is "Baker of bread" again, and
  // only the religion is marked as unsent.
  onKeepChanges({ religion: 'None', bio: 'Call' });
  onKeepChanges({ religion: 'None' });
  expect(await service.waiting()).toEqual([]);
  // Found so by the next start, which tells the service.
  expect(await getUserProfile(RUDO)).toMatchObject({ religion: 'None', bio: 'Baker of bread', unsent: ['religion'] });

  const other = onSaveProfile({ intent: 'Casual' });
  const put = await nextSave(service);
  // A kept change is on the phone only. Another save goes out with the religion from before it, as
  // the member hasn't saved the new one yet.
  expect(put.body).toMatchObject({ intent: 'Casual', religion: 'Christian' });
  await put.answer(200, { status: 'active' });
  await other;
  // The editor's own save takes over what was kept. Its refusal leads back to "Christian", the
  // answer from before the keeping, and leaves the intent that was taken in between.
  const save = messageOf(onSaveProfile({ religion: 'None' }));
  await (await nextSave(service)).answer(422, { detail: 'No' });
  expect([await save, latest()?.religion, latest()?.intent]).toEqual(['No', 'Christian', 'Casual']);
});

test('saves that overlap are sent one after another, and a refusal takes back only its own', async () => {
  const editor = { syncToAppState: false };
  const first = messageOf(onSaveProfile({ bio: 'Call me', intent: 'Casual', religion: 'None' }, editor));
  const put = await nextSave(service);
  const second = onSaveProfile({ bio: 'Reader', intent: 'Casual' }, editor);
  const third = messageOf(onSaveProfile({ bio: 'Call me again', drinking: 'Often' }));
  // The second and third save are already shown on the phone but wait for their turn; the first
  // request, taken above, is still open.
  expect(await service.waiting()).toEqual([]);

  await put.answer(422, { detail: 'No phone numbers' });
  expect(await first).toBe('No phone numbers');
  // Answer by answer: the religion was the first save's alone and goes back; the intent stays,
  // because the second save wants "Casual" too; the bio already belongs to the third.
  expect(latest()).toMatchObject({ bio: 'Call me again', intent: 'Casual', religion: 'Christian', drinking: 'Often' });

  const next = await nextSave(service);
  // The third save's turn is still to come: if this one is refused, it is not for the third one's words.
  expect(next.body).toMatchObject({ bio: 'Reader', intent: 'Casual', religion: 'Christian', drinking: 'Never' });
  await next.answer(200, { status: 'active' });
  expect(await second).toBe(true);

  const last = await nextSave(service);
  expect(last.body).toMatchObject({ bio: 'Call me again', intent: 'Casual', drinking: 'Often' });
  await last.answer(422, { detail: 'No phone numbers' });
  expect(await third).toBe('No phone numbers');
  // The bio goes back to "Reader", which the service took with the second save, and not to the
  // "Baker of bread" that was there when the three began.
  expect(latest()).toMatchObject({ bio: 'Reader', intent: 'Casual', drinking: 'Never' });
});

test('what another phone changed a moment ago doesn’t go back with a save', async () => {
  const ofOtherPhone = { has_profile: true, status: 'active', religion: 'Christian' };
  // Two rounds, because a save has to ask again even if an earlier one has asked. In the second
  // the phone already holds "None", and the save must still put it over the "Christian" that the
  // service reports.
  for (const bio of ['Of the other phone', 'Of the other phone again']) {
    const save = onSaveProfile({ religion: 'None' });
    await (await service.next('GET /profiles/me')).answer(200, { ...ofOtherPhone, bio });
    const put = await service.next('PUT /profiles/me');
    expect(put.body).toMatchObject({ bio, religion: 'None' });
    await put.answer(200, { status: 'active' });
    expect([await save, latest()?.bio, latest()?.religion]).toEqual([true, bio, 'None']);
  }
});

test('a save whose phone can’t hear of the others waits, and nothing is sent over their changes', async () => {
  // Fails the question that comes before a save, so the save itself is never judged. That counts
  // as unheard, not as a refusal.
  const refuse = async () => (await service.next('GET /profiles/me')).answer(400);
  const kept = onSaveProfile({ religion: 'None' }, { keepUnheard: true });
  await refuse();
  expect([await kept, latest()?.religion, latest()?.unsent]).toEqual(['kept', 'None', ['religion']]);
  // Without `keepUnheard` the same failure rejects and takes the name back; the religion kept by
  // the save before it is not touched.
  const name = messageOf(onSaveProfile({ name: 'Rudo M' }));
  await refuse();
  expect([await name, latest()?.name, latest()?.religion]).toEqual([UNREACHABLE, 'Rudo', 'None']);
  // Not compared with an empty list: a save that failed also starts a refresh, whose own request
  // may be waiting.
  expect(await service.waiting()).not.toContain('PUT /profiles/me');
});

test('a refusal for want of a selfie check that was passed meanwhile keeps the change, and opens no check', async () => {
  const save = onSaveProfile({ bio: 'Reader' }, { keepUnheard: true });
  const late = await nextSave(service);
  // `sendWrite` reads the profile again once the refusal is in, so it sees the check passed here
  // although the request left earlier.
  showProfile({ ...finishedProfile(), ...latest(), profileVerificationPrechecked: true });
  await late.answer(400, { detail: 'A selfie check is required before you can finish.' });
  expect([await save, latest()]).toMatchObject([
    'kept',
    { bio: 'Reader', unsent: ['bio'], profileVerificationPrechecked: true },
  ]);
});

test('a service that takes a save wants no new selfie any more', async () => {
  showProfile(finishedProfile({ isVerified: true, needsNewSelfie: true }));
  const save = onSaveProfile({ bio: 'Reader' });
  // The reply says nothing of a selfie; that the save was taken is enough for `foldSaveReply` to
  // clear the wish.
  await (await nextSave(service)).answer(200, { status: 'active' });
  expect([await save, latest()?.needsNewSelfie]).toEqual([true, undefined]);
});

test('refusals in a row lead back to what the service holds', async () => {
  // All three begin before any answer, so each later one starts from words that the service may
  // yet refuse.
  const saves = [{ name: 'rudo m' }, { name: '0771', bio: 'Call' }, { bio: 'Call me' }].map((changes) =>
    messageOf(onSaveProfile(changes)),
  );
  await (await nextSave(service)).answer(200, { name: 'Rudo M' });
  await (await nextSave(service)).answer(422, { detail: 'No' });
  await (await nextSave(service)).answer(422, { detail: 'No' });
  expect(await Promise.all(saves)).toEqual([true, 'No', 'No']);
  // Going back to what each save found on the phone would end at "rudo m" and "Call". The first is
  // not how the service spells the name, and the second was refused itself.
  expect(latest()).toMatchObject({ name: 'Rudo M', bio: 'Baker of bread' });
});

test('the next account’s save neither waits for the old one’s nor learns from it', async () => {
  const left = [onSaveProfile({ name: 'Rudo M' }), onSaveProfile({ bio: 'Reader' })];
  const old = await nextSave(service);
  beginSignOut();
  await signInMember(finishedProfile({ accountKey: 'tariro@x.example', name: 'Tariro', bio: 'Reader' }));
  const save = onSaveProfile({ intent: 'Casual' });
  // Comes while the old account's request is still open: turns are taken per account.
  const put = await nextSave(service);
  expect(put.body).toMatchObject({ name: 'Tariro', bio: 'Reader', intent: 'Casual' });
  await old.answer(200, { name: 'Rudo M' });
  await put.answer(200, {});
  // The old answer came first and carried a name, yet it doesn't reach Tariro's profile. Both old
  // saves give false, the one that was sent and the one that still waited.
  expect([await save, await Promise.all(left), latest()?.name]).toEqual([true, [false, false], 'Tariro']);
});

test('a change that nobody heard stays, and goes with the next save; a refused one goes back all the same', async () => {
  const editor = { keepUnheard: true };
  const unheard = onSaveProfile({ bio: 'Reader' }, editor);
  await (await nextSave(service)).answer(503);
  expect([await unheard, latest()?.bio, latest()?.unsent]).toEqual(['kept', 'Reader', ['bio']]);
  const refused = messageOf(onSaveProfile({ bio: '@rudo', religion: 'None' }, editor));
  await (await nextSave(service)).answer(400, { detail: 'No handles' });
  expect([await refused, latest()?.bio, latest()?.religion]).toEqual(['No handles', 'Reader', 'Christian']);
  const save = onSaveProfile({ drinking: 'Often' });
  const put = await nextSave(service);
  expect(put.body).toMatchObject({ bio: 'Reader', drinking: 'Often' });
  await put.answer(200, {});
  expect([await save, latest()?.unsent]).toEqual([true, undefined]);
});

test('a change that a full disk doesn’t take still reaches the service, or goes back when nobody hears it', async () => {
  steering.failures.keyValueWrites = true;
  const save = onSaveProfile({ bio: 'Reader' }, { keepUnheard: true });
  await (await nextSave(service)).answer(200, { status: 'active' });
  expect([await save, latest()?.bio]).toEqual([true, 'Reader']);
  // Keeping needs a stored change, or the next start would know nothing of it. With the disk full,
  // `keepUnheard` therefore doesn't help: the save rejects and the bio returns to the last one
  // taken.
  const unheard = messageOf(onSaveProfile({ bio: 'Writer' }, { keepUnheard: true }));
  await (await nextSave(service)).answer(503);
  expect(await unheard).not.toBe('kept');
  expect(latest()?.bio).toBe('Reader');
});

test('a gender waits for the save before it, and stays whatever becomes of the next one', async () => {
  const slow = onSaveProfile({ bio: 'Reader' });
  const change = onSaveGender('Non-binary');
  const put = await nextSave(service);
  // The gender has a call of its own but shares the queue with whole-profile saves, so it isn't
  // sent yet.
  expect(await service.waiting()).toEqual([]);
  await put.answer(200, {});
  await (await service.next('PATCH /profiles/me/gender')).answer(200, { gender: 'Non-binary' });
  expect([await slow, await change, latest()?.gender]).toEqual([true, true, 'Non-binary']);
  const refused = messageOf(onSaveProfile({ bio: '@rudo' }));
  const next = await nextSave(service);
  expect(next.body).toMatchObject({ gender: 'Non-binary' });
  await next.answer(400, { detail: 'No handles' });
  // The refused save carried the gender too, but it was taken before, so only the bio goes back.
  expect([await refused, latest()?.gender]).toEqual(['No handles', 'Non-binary']);
});

test('an editor’s save leaves the shown profile alone', async () => {
  const save = onSaveProfile({ bio: 'Reader' }, { syncToAppState: false });
  const put = await nextSave(service);
  await put.answer(200, {});
  await save;
  // The shell holds the profile twice: with `syncToAppState` off, only `latestProfile` gets the
  // change.
  expect([latest()?.bio, getShell().userProfile?.bio]).toEqual(['Reader', 'Baker of bread']);
});

test('nothing of a save lands after a sign-out, neither its answer nor its refusal', async () => {
  const before = finishedProfile({ name: 'Tariro' });
  // The two answers take different ways through `sendWrite`, the fold of a reply and the catch,
  // and both have to notice that the account is gone.
  for (const status of [200, 422]) {
    await signInMember(finishedProfile());
    const save = onSaveProfile({ name: 'Rudo M' });
    const waiting = onSaveProfile({ bio: 'Reader' });
    const put = await nextSave(service);
    beginSignOut();
    showProfile(before);
    await put.answer(status, { name: 'Rudo M', detail: 'No' });
    expect([await save, await waiting, await onSaveProfile({ name: 'x' }), latest()]).toEqual([
      false,
      false,
      false,
      before,
    ]);
    // The waiting save was dropped at its turn, and the refusal started no refresh for the account
    // that left.
    expect(await service.waiting()).toEqual([]);
  }
});

test('a refresh knows nothing of a save that was on its way, nor of changes made since it was asked', async () => {
  const save = onSaveProfile({ bio: 'Reader' });
  const put = await nextSave(service);
  const refresh = onRefreshProfile();
  const get = await service.next('GET /profiles/me');
  showProfile({ ...finishedProfile(), ...latest(), religion: 'None' });
  await put.answer(200, {});
  await save;
  // What the save has told by now, a request that began before it can't bring.
  const next = onRefreshProfile();
  const old = { bio: 'Baker of bread', religion: 'Christian', name: 'Rudo M', photo_urls: ['https://media/3.jpg'] };
  await get.answer(200, { ...old, has_profile: true, status: 'active', email_verified: true });
  const bundle = await service.next('GET /profiles/me/status-bundle');
  await bundle.answer(200, { profile: {}, auth: {} });
  await refresh;
  const { name, photos } = finishedProfile();
  // The save told the whole profile, so the older answer may not bring its name or photos either.
  // The religion was changed after the question. Only the email's state, which no save tells, is
  // news.
  expect(latest()).toMatchObject({ bio: 'Reader', religion: 'None', name, photos, emailVerified: true });

  // The second refresh began after the save and asks for itself, so its name counts.
  await (await service.next('GET /profiles/me')).answer(200, { has_profile: true, status: 'active', name: 'Rudo M' });
  await next;
  expect(latest()?.name).toBe('Rudo M');
});

test('a hidden answer shows again when the service doesn’t hear of it', async () => {
  const hide = onSaveVisibility('showReligion', false);
  const patch = await service.next('PATCH /profiles/me/visibility');
  expect([patch.body, latest()?.showReligion]).toEqual([{ show_religion: false }, false]);
  // An answer to another question, asked while the flag was on its way, doesn't turn it back.
  const save = onSaveProfile({ bio: 'Reader' });
  await (await nextSave(service)).answer(200, { show_religion: true });
  expect([await save, latest()?.showReligion]).toEqual([true, false]);
  await patch.answer(400);
  // Undefined is what the flag was before, and it counts as shown. A plain refusal is certain, so
  // the result doesn't wait for the profile to be asked for again.
  expect([await hide, latest()?.showReligion]).toEqual([false, undefined]);
});

test.each([
  { name: 'was hidden stays so: another try would show it', shows: false, isDone: true },
  { name: 'was not hidden shows again', shows: true, isDone: false },
])('an answer of which only the service’s own word got lost and that $name', async ({ shows, isDone }) => {
  const hide = onSaveVisibility('showReligion', false);
  // A 500 leaves open whether the change was taken, so `onSaveVisibility` waits for the profile
  // and compares: hidden there, as was asked, gives true; shown gives false.
  await (await service.next('PATCH /profiles/me/visibility')).answer(500);
  await (await service.next('GET /profiles/me')).answer(200, { name: 'Rudo', show_religion: shows });
  await (await service.next('GET /profiles/me/status-bundle')).answer(404);
  expect([await hide, latest()?.showReligion !== false]).toEqual([isDone, shows]);
});

test('an answer that could not be hidden for whoever has signed out since is no failure to the next member', async () => {
  const hide = onSaveVisibility('showReligion', false);
  const patch = await service.next('PATCH /profiles/me/visibility');
  beginSignOut();
  showProfile(finishedProfile({ name: 'Tariro' }));
  await patch.answer(400);
  // Judged by Tariro's own flag, which isn't false, the hiding would count as failed; the check of
  // the scope comes first.
  expect(await hide).toBe(true);
});

test('an answer hidden and shown at once is told in that order, and ends as the service has it', async () => {
  const [hide, show] = [onSaveVisibility('showReligion', false), onSaveVisibility('showReligion', true)];
  const first = await service.next('PATCH /profiles/me/visibility');
  expect([first.body, await service.waiting()]).toEqual([{ show_religion: false }, []]);
  await first.answer(200, { show_religion: false });
  // The answer to the first call says hidden, but the second change is newer and stays on show
  // until its own answer.
  expect([await hide, latest()?.showReligion]).toEqual([true, true]);
  await (await service.next('PATCH /profiles/me/visibility')).answer(400);
  // The refusal leads back to hidden, which the service took with the first call, and not to the
  // state before both.
  expect([await show, latest()?.showReligion]).toEqual([false, false]);
});

describe('dating preferences', () => {
  const PREFS = 'PUT /profiles/me/dating-preferences';
  const alertText = () => document.querySelector('dialog')?.textContent ?? null;

  beforeEach(() => {
    // An alert stays in the document after its test; emptied, null from `alertText` means that
    // this test raised none.
    document.body.innerHTML = '';
  });

  test('change when the service has them; blanks and repeats are nothing new', async () => {
    // Trimmed and without blanks and repeats this is `['Men']`, the same as stored. The next call
    // leaves an empty list, which is never sent.
    await onDatingPrefsChange(['Men', ' Men', '']);
    await onDatingPrefsChange([' ']);
    expect(await service.waiting()).toEqual([]);

    const change = onDatingPrefsChange(['Women', ' Men ']);
    const put = await service.next(PREFS);
    // Returns at once while a change is running; it is dropped, not queued.
    await onDatingPrefsChange(['Women']);
    expect([put.body, latest()?.datingPrefs, getShell().datingPrefsSaving, await service.waiting()]).toEqual([
      { dating_preferences: ['Women', 'Men'] },
      ['Men'],
      true,
      [],
    ]);
    // Fewer than were sent: the phone takes the service's list, not its own.
    await put.answer(200, { dating_preferences: ['Women'] });
    await change;
    expect([latest()?.datingPrefs, getShell().datingPrefsSaving]).toEqual([['Women'], false]);
  });

  test('travel with the whole profile to a service without their own call', async () => {
    const change = onDatingPrefsChange(['Women']);
    // Exactly this message leads to the whole-profile save; another error would be thrown on.
    await (await service.next(PREFS)).answer(404, { detail: 'Not Found' });
    const put = await nextSave(service);
    expect(put.body).toMatchObject({ name: 'Rudo', dating_preferences: ['Women'] });
    // An answer without preferences means that those sent are taken as saved.
    await put.answer(200, {});
    await change;
    expect([latest()?.datingPrefs, alertText()]).toEqual([['Women'], null]);
  });

  test('stay when refused, and the member reads why', async () => {
    const change = onDatingPrefsChange(['Women']);
    await (await service.next(PREFS)).answer(422, { detail: 'Choose valid dating preferences' });
    await change;
    expect(latest()?.datingPrefs).toEqual(['Men']);
    // Title and message run together because `textContent` puts nothing between elements.
    expect(alertText()).toContain("Couldn't update preferencesChoose valid dating preferences");
    expect(getShell().datingPrefsSaving).toBe(false);
  });

  test('that were taken are no failure when only the answer got lost: another try would undo them', async () => {
    const change = onDatingPrefsChange(['Women']);
    await (await service.next(PREFS)).answer(503);
    expect(latest()?.datingPrefs).toEqual(['Men']);
    // The profile now holds what was asked for, so the error is passed over and no alert shows.
    await (await service.next('GET /profiles/me')).answer(200, { name: 'Rudo', dating_preferences: ['Women'] });
    await (await service.next('GET /profiles/me/status-bundle')).answer(404);
    await change;
    expect([latest()?.datingPrefs, alertText()]).toEqual([['Women'], null]);
  });
});
