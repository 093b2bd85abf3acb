/*
 * Runs the app's start, saves and duties against a scripted service, to show that answers given
 * while it can't be reached outlast a killed app and are told later. A test first fills the phone,
 * then calls the start helper once for each launch. What the phone stored carries over from launch
 * to launch, while the service knows just what the helper is given. Every launch returns its own
 * record of the profiles and visibility flags that the service took.
 */
import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { settle } from '../../device/scriptedSettle';
import type { JsonRecord } from '../../services/jsonRecord';
import type { ProfileAnswers } from '../../services/profileRecords';
import { emptyUserProfile, getUserProfile } from '../../services/userProfileStore';
import { startDuties } from '../duties/duties';
import { getShell, restartShell } from '../shellState';
import { bootstrap } from '../start/bootstrap';
import { type Answers, BUNDLE, playRoutes, setOnline, takeUsedPhone } from '../start/scriptedStart';
import { resetCompletedProfileSync } from './completedProfileSync';
import { onComplete, onStepDraftSave } from './onboardingHandlers';
import { buildProfileUpsertPayload } from './profilePayload';
import { resetProfileRefresh } from './profileRefresh';
import { onSaveProfile, onSaveVisibility } from './profileSaves';

const PUT = 'PUT /profiles/me';
const HIDE = 'PATCH /profiles/me/visibility';
const DRAFT = 'PATCH /profiles/me/onboarding-draft';
const ACTIVE = { status: 'active', account_verified: true };

const latest = () => getShell().latestProfile;
/**
 * Ends the duties of the latest start. It is called after each test and again before the next
 * start, so a second call must do no harm.
 */
let stop = () => {};

/** The app starts as after a kill, with a service that knows this of the member and takes what it is told. */
async function startWith(known: JsonRecord, answers: Answers = {}) {
  // The earlier launch has to end before its state is reset, or its duties would go on working
  // beside the new ones.
  stop();
  resetCompletedProfileSync();
  resetProfileRefresh();
  restartShell();
  // Routes read this when they are asked, so a later GET or status bundle already shows what a PUT
  // changed.
  let served = known;
  const bundle = () => ({ ...BUNDLE, profile: { status: served.status } });
  const told: Record<string, object[]> = { [PUT]: [], [HIDE]: [] };
  // Records the body, then lays it over the served profile. The route's own change comes last and
  // wins: after a PUT the status is 'active' and the draft is closed, whatever the body says.
  const take = (route: string, change: object) => (body: object) => {
    told[route]?.push(body);
    served = { ...served, ...body, ...change };
    return served;
  };
  // The caller's answers come last and replace a default route. A replaced PUT or PATCH no longer
  // reaches `take`, so it is neither recorded nor added to the served profile.
  playRoutes({
    'GET /app/bootstrap': () => ({ auth: ACTIVE, profile: served, profile_status: bundle() }),
    'GET /profiles/me': () => served,
    'GET /profiles/me/status-bundle': bundle,
    [PUT]: take(PUT, { status: 'active', onboarding_draft_active: false }),
    [HIDE]: take(HIDE, {}),
    [DRAFT]: {},
    ...answers,
  });
  await bootstrap();
  stop = startDuties();
  await settle();
  return told;
}

/**
 * Ends once the mark is gone altogether: an empty list would still count as unsent and keep the
 * loop running.
 */
async function untilAllIsSent(): Promise<void> {
  while (latest()?.unsent) await settle();
}

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  setOnline(true);
});

afterEach(() => {
  stop();
  jest.restoreAllMocks();
});

/**
 * Without these two fields, the answers can be spread over an empty profile and still leave it in
 * the wizard.
 */
const { hasCompletedOnboarding, profileStatus, ...answers } = finishedProfile({ accountVerified: true });
const older = {
  has_profile: true,
  status: 'draft',
  onboarding_draft_active: true,
  bio: 'An older text',
  religion: 'None',
  show_religion: true,
  photo_urls: answers.photos,
};

// Four launches: the draft saves fail, the draft route works again, finishing fails, and at last
// everything is taken.
test('what was answered and hidden offline in the wizard survives a start, and is what the service gets', async () => {
  await takeUsedPhone({ profile: { ...emptyUserProfile(RUDO), ...answers, bio: 'An older text', religion: 'None' } });
  await startWith(older, { [DRAFT]: 503 });
  const changes = { religion: 'Christian', showReligion: false };
  await onStepDraftSave({ step: 9, values: { ...answers, bio: 'An older text', ...changes }, trigger: 'next' });
  await onStepDraftSave({ step: 12, values: { ...answers, ...changes }, trigger: 'next' });

  // The service lost the flag of the draft that it took now.
  await startWith(older);
  expect(latest()).toMatchObject({ bio: answers.bio, ...changes });

  // The service now has the text and the religion of the draft, but show_religion is still true.
  // The phone must go on hiding the answer.
  await startWith({ ...older, bio: answers.bio, religion: 'Christian' }, { [PUT]: 503, [HIDE]: 503 });
  await onComplete({ ...answers, ...changes });
  await settle();
  // The service is back at the older draft, so the merge would bring back the old bio and religion
  // if the phone had lost track of what is unsent.
  const sent = await startWith(older);
  await untilAllIsSent();
  expect(latest()).toMatchObject({
    bio: answers.bio,
    ...changes,
    hasCompletedOnboarding: true,
    profileStatus: 'active',
  });
  // The list has one entry, so a second PUT would fail the test. The visibility body must match
  // exactly: it carries the changed flag and nothing else.
  expect(sent[PUT]).toMatchObject([{ bio: answers.bio, religion: 'Christian' }]);
  expect(sent[HIDE]).toEqual([{ show_religion: false }]);
});

/**
 * `Required` makes the compiler ask for a value here as soon as the profile gets another answer.
 * The photos are taken over unchanged.
 */
const CHANGED: Required<ProfileAnswers> = {
  name: 'Rudo M',
  dob: '1997-05-17',
  gender: 'Non-binary',
  heightCm: 171,
  datingPrefs: ['Women'],
  location: { lat: -17.8, lng: 31, city: 'Harare', state: null, country: null },
  university: 'Midlands State',
  classYear: '2019',
  relationshipType: 'Not sure yet',
  ethnicity: ['Mixed'],
  children: 'Have a child',
  familyPlans: 'Want more',
  religion: 'Muslim',
  drinking: 'Often',
  intent: 'Casual',
  bio: 'Reader',
  interests: ['Hiking', 'Poetry', 'Cycling'],
  photos: answers.photos,
  prompts: [{ question: 'Mondays', answer: 'Fast' }],
};

test('every answer that was changed without a network is kept at the next start, and told', async () => {
  await takeUsedPhone({ profile: finishedProfile({ accountVerified: true }) });
  const finished = { has_profile: true, status: 'active', onboarding_draft_active: false };
  // The service starts with the same answers as the phone, so what differs later comes from the
  // save below.
  const served = { ...buildProfileUpsertPayload(finishedProfile()), ...finished };
  await startWith(served, { [PUT]: 503 });
  expect(await onSaveProfile(CHANGED, { keepUnheard: true })).toBe('kept');
  const sent = await startWith(served);
  await untilAllIsSent();
  expect(latest()).toMatchObject(CHANGED);
  // Only values are compared, because the payload spells its keys differently, such as height_cm
  // for heightCm. All must be in the first PUT; if none was sent, the list is empty and the check
  // fails.
  const told = Object.values(sent[PUT]?.[0] ?? {});
  for (const answer of Object.values(CHANGED)) expect(told).toContainEqual(answer);
});

test('an app that is killed during a save sends it at the next start', async () => {
  // A photo was taken down since: the profile alone would count as unfinished.
  const finished = { status: 'active', onboarding_draft_active: false, photo_urls: answers.photos.slice(1) };
  const served = { ...older, ...finished, bio: answers.bio, religion: 'Christian' };
  await takeUsedPhone({ profile: finishedProfile({ accountVerified: true }) });
  // A promise that never settles stands for a request that is still on its way when the app dies.
  // The saves below can't be awaited for that reason.
  const silence = () => new Promise<never>(() => {});
  await startWith(served, { [PUT]: silence, [HIDE]: silence });
  void onSaveProfile({ bio: 'Reader' });
  void onSaveVisibility('showReligion', false);
  // Gives both changes time to reach the phone's storage before the next launch drops what is in
  // memory.
  await settle();
  const sent = await startWith(served);
  await untilAllIsSent();
  expect(sent[PUT]).toMatchObject([{ bio: 'Reader' }]);
  expect(sent[HIDE]).toEqual([{ show_religion: false }]);
  expect(latest()).toMatchObject({ bio: 'Reader', showReligion: false });
  // Looks at the stored profile as well: a mark left there would have the answers sent again at
  // the next start.
  expect((await getUserProfile(RUDO))?.unsent).toBeUndefined();
});

test('what was written without a network and is refused at last goes back, and the member reads why', async () => {
  const served = { ...older, status: 'active', onboarding_draft_active: false, bio: answers.bio };
  await takeUsedPhone({ profile: finishedProfile({ accountVerified: true }) });
  await startWith(served, { [PUT]: 503 });
  expect(await onSaveProfile({ bio: '@rudo_reads', drinking: 'Often' }, { keepUnheard: true })).toBe('kept');
  // A copy that the replaced routes share: an accepted PUT changes it, and the GET shows the
  // change.
  const told = { ...served };
  await startWith(served, {
    'GET /profiles/me': () => told,
    // Text as an answer is a refusal in the service's words. A PUT whose bio starts with '@'
    // leaves the copy untouched; any other is taken over.
    [PUT]: (body) => (String(body.bio).startsWith('@') ? 'No handles on profiles.' : Object.assign(told, body)),
  });
  await untilAllIsSent();
  await settle();
  // The refused bio returns to the served one, while the drinking answer, saved in the same call,
  // stays and no longer waits.
  expect([told.bio, latest()]).toMatchObject([answers.bio, { bio: answers.bio, drinking: 'Often' }]);
  // `textContent` joins the title and the message without a space.
  expect(document.querySelector('dialog')?.textContent).toContain('Changes not savedNo handles on profiles.');
});
