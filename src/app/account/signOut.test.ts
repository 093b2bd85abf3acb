import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { saveChatDraft } from '../../chat/chatDrafts';
import { files } from '../../device/files';
import { writeCacheFile } from '../../device/files.web';
import { keyValueStore } from '../../device/keyValueStore';
import { openDatabase } from '../../device/sqlite';
import { steering } from '../../device/steering.web';
import { openPhotoQueue, readItems, timestamp } from '../../media/photoQueueRows';
import { readDueDraft } from '../../onboarding/draft/onboardingDraftQueue';
import { queueOnboardingDraftSync } from '../../onboarding/draft/onboardingDraftSync';
import { matchMoment } from '../../prompts/matchMoment';
import { holdService, makeSession, makeToken } from '../../services/requests/scriptedService';
import { saveDataOwner } from '../../services/session/dataOwner';
import { sendWaitingLogouts } from '../../services/session/serverLogout';
import { getSessionRaw, lapseSession, saveSession } from '../../services/session/sessionStore';
import { emptyUserProfile, getUserProfile, saveUserProfile } from '../../services/userProfileStore';
import { setupPushNotifications } from '../notifications/pushSetup';
import { onRefreshProfile } from '../ownProfile/profileRefresh';
import { getShell, NO_BADGES, restartShell, setShell, shellState } from '../shellState';
import { bootstrap } from '../start/bootstrap';
import { LOCAL_STORES } from '../start/moduleStart';
import { bringBack, playRoutes, recordPhone, takeUsedPhone } from '../start/scriptedStart';
import { selectGate } from './gates';
import { onEmailLogin } from './signIn';
import { followSessionLapse, signOut } from './signOut';

const FILES = [
  'messages',
  'feed',
  'likes',
  'matches',
  'communications',
  'daily',
  'meets_events',
  'dates',
  'profile_photo_queue',
];
/** They say nothing without the rows of the other tables. */
const KEPT_TABLES = ['feed_cache_meta', 'queue_meta'];
const MARK = 'tatenda';
/** Where the phone puts what its pickers, its camera and its editor hand over, and once put the service's answers. */
const COPY_FOLDERS = ['Camera', 'ImageManipulator', 'ImagePicker', 'documents', 'http-cache'];
/** What nobody was signed in for stays in it. */
const OPENS_KEY = 'livoza_notification_opens_v1';
/** What was celebrated once is not celebrated again after the next sign-in. */
const MOMENT_KEY = `livoza_date_moment_v1:${RUDO}:7:on`;

interface Column {
  name: string;
  type: string;
}

function tablesOf(file: string): { file: string; table: string; columns: Column[] }[] {
  const database = openDatabase(`livoza_${file}.db`);
  return database
    .all<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'")
    .map(({ name: table }) => ({ file, table, columns: database.all<Column>(`PRAGMA table_info(${table})`) }));
}

/** A row in every table, so that one which a sign-out forgets can't go unseen. */
function fillStores(): string[] {
  for (const [, open] of LOCAL_STORES) open();
  return FILES.flatMap(tablesOf).map(({ file, table, columns }) => {
    const database = openDatabase(`livoza_${file}.db`);
    database.exec('PRAGMA ignore_check_constraints = ON');
    database.run(
      `INSERT OR REPLACE INTO ${table} VALUES (${columns.map(() => '?').join(', ')})`,
      columns.map(({ type }) => (type === 'TEXT' ? MARK : 1)),
    );
    return table;
  });
}

const filledTables = (): string[] =>
  FILES.flatMap(tablesOf)
    .filter(({ file, table }) => openDatabase(`livoza_${file}.db`).all(`SELECT 1 FROM ${table}`).length > 0)
    .map(({ table }) => table);

/** Lies under an address that doesn't name the account. */
const EMAIL = 'rudo@new.example';

beforeEach(async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  const profile = finishedProfile();
  await takeUsedPhone({ session: { email: EMAIL }, profile, wasFullyIn: true });
  const session = await getSessionRaw();
  setShell({ booting: false, signedIn: true, session, userProfile: profile, latestProfile: profile });
});

afterEach(() => jest.restoreAllMocks());

test.each([
  { name: 'as usual', breakStore: () => {}, emptied: KEPT_TABLES },
  {
    name: 'although a store is broken',
    breakStore: () => openDatabase('livoza_feed.db').exec('DROP TABLE swiped_users'),
    // The file itself is gone.
    emptied: KEPT_TABLES.filter((table) => table !== 'feed_cache_meta'),
  },
  {
    name: 'although the disk is full',
    breakStore() {
      steering.failures.sqliteWrites = true;
    },
    emptied: [],
  },
])('nothing of the account stays on the phone, $name', async ({ breakStore, emptied }) => {
  playRoutes({});
  const tables = fillStores();
  expect(tables.length).toBeGreaterThan(15);
  breakStore();
  await saveUserProfile(EMAIL, emptyUserProfile(EMAIL));
  await queueOnboardingDraftSync(RUDO, { step: 1, values: {}, trigger: 'next' });
  const texts = ['last_push_token', 'pending_referral_code', 'chat_outbox:7', 'of_a_feature_to_come:7'];
  for (const key of texts) await keyValueStore.setItem(`livoza_${key}`, MARK);
  for (const folder of COPY_FOLDERS) await writeCacheFile(folder, 'jpg', new Blob([MARK]));
  await keyValueStore.setItem('livoza_biometric_lock_enabled', '1');
  await keyValueStore.setItem(MOMENT_KEY, '1');
  const opened = (digit: string, account: string) => ({
    nid: digit.repeat(32),
    launch: 'cold',
    account,
    at: Date.now(),
  });
  await keyValueStore.setItem(OPENS_KEY, JSON.stringify({ pending: [opened('a', RUDO), opened('b', '')], done: [] }));

  await signOut();
  steering.failures.sqliteWrites = false;
  expect(filledTables()).toEqual(emptied);
  expect(COPY_FOLDERS.flatMap((folder) => files.list(files.directories.cache + folder))).toEqual([]);
  expect(Object.keys(localStorage).sort()).toEqual([
    'livoza_biometric_lock_enabled',
    MOMENT_KEY,
    'livoza_device_id',
    'livoza_last_subject',
    OPENS_KEY,
    'livoza_theme_mode',
    'secure:livoza_device_id',
  ]);
  expect(localStorage.getItem(OPENS_KEY)).not.toContain(RUDO);
  expect(localStorage.getItem(OPENS_KEY)).toContain('b'.repeat(32));
});

test('a sign-out that a closed app cut off, wherever, is finished by the next start', async () => {
  playRoutes({});
  const moments = recordPhone();
  await signOut();
  jest.restoreAllMocks();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  const routes = playRoutes({});
  const unfinished = moments.filter((phone) => 'livoza_data_owner_leaving' in phone);
  expect(unfinished[0]).toHaveProperty('secure:livoza_mobile_session');
  expect(unfinished.length).toBeGreaterThan(15);
  for (const phone of unfinished) {
    bringBack(phone);
    fillStores();
    await bootstrap();
    await sendWaitingLogouts();
    expect([selectGate(getShell()).kind, await getSessionRaw(), filledTables()]).toEqual([
      'signedOut',
      null,
      KEPT_TABLES,
    ]);
    expect(Object.values(localStorage).filter((text) => text.includes(RUDO))).toEqual([]);
  }
  expect(new Set(routes)).toEqual(new Set(['POST /auth/logout']));
});

test.each([true, 'lost'] as const)(
  'a session that the phone does not let go opens the app no more',
  async (refusal) => {
    playRoutes({});
    steering.failures.secureWrites = refusal;
    await signOut();
    steering.failures.secureWrites = false;
    expect(await getSessionRaw()).not.toBeNull();
    restartShell();
    await bootstrap();
    expect([selectGate(getShell()).kind, await getSessionRaw()]).toEqual(['signedOut', null]);
  },
);

test('on a full disk, which takes no note of the sign-out, the next member finds nothing either', async () => {
  playRoutes({ 'POST /auth/login': { account_key: 'farai@x.example', access_token: 'x', refresh_token: 'r' } });
  steering.failures.keyValueWrites = true;
  await signOut();
  expect([await getSessionRaw(), await getUserProfile(RUDO)]).toEqual([null, expect.anything()]);
  steering.failures.keyValueWrites = false;
  await onEmailLogin({ email: 'farai@x.example', password: 'x' }).catch(() => {});
  expect(Object.entries(localStorage).filter((entry) => entry.join().includes('rudo'))).toEqual([]);
});

const lapse = () => localStorage.setItem('secure:livoza_last_auth_at', '1');
const loseSession = () => localStorage.removeItem('secure:livoza_mobile_session');
const forgetOwner = () => localStorage.removeItem('livoza_data_owner');
const lapseOnEarlierVersion = () => {
  lapse();
  forgetOwner();
};
const RUDO_ID = makeToken(3600, 'rudo');
const FARAI_ID = makeToken(3600, 'farai');

test.each([
  { name: 'lapsed, and the member is back', end: lapse, token: RUDO_ID, accountKey: RUDO, isKept: true },
  { name: 'was lost, and the member is back', end: loseSession, token: RUDO_ID, accountKey: RUDO, isKept: true },
  {
    name: 'lapsed, and another address names the member now',
    end: lapse,
    token: RUDO_ID,
    accountKey: EMAIL,
    isKept: true,
  },
  {
    name: 'lapsed before an update of the app, and the member is back',
    end: lapseOnEarlierVersion,
    token: RUDO_ID,
    accountKey: RUDO,
    isKept: true,
  },
  {
    name: 'lapsed before an update of the app, and somebody else signs in',
    end: lapseOnEarlierVersion,
    token: FARAI_ID,
    accountKey: 'farai@x.example',
  },
  { name: 'lapsed, and somebody else signs in', end: lapse, token: FARAI_ID, accountKey: 'farai@x.example' },
  { name: 'was lost, and somebody else signs in', end: loseSession, token: FARAI_ID, accountKey: 'farai@x.example' },
  { name: 'lapsed, and the address has a new account', end: lapse, token: FARAI_ID, accountKey: RUDO },
  {
    name: 'went before the phone noted whose data it holds',
    end() {
      loseSession();
      forgetOwner();
    },
    token: RUDO_ID,
    accountKey: RUDO,
  },
])('a session $name', async ({ end, token, accountKey, isKept = false }) => {
  const session = makeSession(RUDO, RUDO_ID);
  await Promise.all([saveSession(session), saveDataOwner(session)]);
  await queueOnboardingDraftSync(RUDO, { step: 1, values: { name: 'Rudo' }, trigger: 'next' });
  end();
  restartShell();
  playRoutes({ 'POST /auth/login': { account_key: accountKey, access_token: token, refresh_token: 'r' } });
  const stop = followSessionLapse();
  await bootstrap();
  stop();
  expect(selectGate(getShell()).kind).toBe('signedOut');
  const tables = fillStores();
  await onEmailLogin({ email: accountKey, password: 'x' }).catch(() => {});
  expect(filledTables()).toEqual(isKept ? tables : KEPT_TABLES);
  expect((await readDueDraft(accountKey))?.values.name).toBe(isKept ? 'Rudo' : undefined);
  expect(getShell().userProfile?.name).toBe(isKept ? 'Rudo' : undefined);
});

test('a session that lapses takes the match moment along, and who is back has the phone registered again', async () => {
  steering.permissions.push = { status: 'granted', canAskAgain: true };
  const register = 'POST /auth/push-token';
  const routes = playRoutes({
    [register]: {},
    'POST /auth/login': { account_key: RUDO, access_token: makeToken(), refresh_token: 'r' },
  });
  await setupPushNotifications(RUDO);
  matchMoment.setState({ request: { name: 'Tendai' } });
  const stop = followSessionLapse();
  await lapseSession();
  stop();
  expect([selectGate(getShell()).kind, matchMoment.getState().request]).toEqual(['signedOut', null]);
  await onEmailLogin({ email: RUDO, password: 'x' });
  await setupPushNotifications(RUDO);
  expect(routes.filter((route) => route === register)).toHaveLength(2);
});

test('a photo that an earlier version queued stays the member’s, though the session lapses and the app is closed', async () => {
  openPhotoQueue().run(
    `INSERT INTO queued_profile_photos (local_uri, mime_type, status, created_at, updated_at)
     VALUES ('file:///own.jpg', 'image/jpeg', 'queued', ?, ?)`,
    [timestamp(), timestamp()],
  );
  lapseOnEarlierVersion();
  playRoutes({});
  const stop = followSessionLapse();
  restartShell();
  await bootstrap();
  stop();
  restartShell();
  await bootstrap();
  expect(readItems(RUDO)).toMatchObject([{ localUri: 'file:///own.jpg' }]);
});

test('the member stays in front of the app until all is gone, and the gates forget what was passed', async () => {
  /** The stored notes of the account when the signed-out screens show. */
  const left: (string | null)[] = [];
  const stop = shellState.subscribe(({ signedIn }) => {
    if (!signedIn) left.push(localStorage.getItem('livoza_user_prefs'));
  });
  await keyValueStore.setItem('livoza_user_prefs', MARK);
  playRoutes({ 'POST /auth/logout': () => new Promise<object>(() => {}) });
  setShell({
    faceFallbackChosen: true,
    recoverySelfiePending: true,
    appLocked: true,
    maxDistance: 20,
    tabBadges: { likes: 1, unread: 2, communications: 3 },
  });
  const leaving = signOut({ authEntryScreen: 'Login' });
  expect([getShell().signedIn, getShell().signingOut]).toEqual([true, true]);
  await leaving;
  stop();
  expect(left).toEqual([null]);
  expect(getShell()).toMatchObject({
    authEntryScreen: 'Login',
    signedIn: false,
    session: null,
    userProfile: null,
    latestProfile: null,
    faceFallbackChosen: false,
    recoverySelfiePending: false,
    appLocked: false,
    maxDistance: 0,
    tabBadges: NO_BADGES,
  });
});

test.each([false, true])(
  'half-written messages stay for their writer, unless the account is gone: %p',
  async (isGone) => {
    playRoutes({});
    await saveChatDraft(7, 'Makadii');
    await signOut({ skipServerLogout: isGone });
    expect((await keyValueStore.getItem('livoza_chat_draft:7')) === null).toBe(isGone);
  },
);

test('what the service still answers for the old account reaches nobody', async () => {
  const service = holdService();
  const refresh = onRefreshProfile().catch(() => {});
  const late = await service.next('GET /profiles/me');
  await signOut({ skipServerLogout: true });
  const other = emptyUserProfile('farai@x.example');
  setShell({ signingOut: false, signedIn: true, latestProfile: other, userProfile: other });
  await late.answer(200, { name: 'Rudo M', has_profile: true, status: 'active' });
  await refresh;
  expect(getShell().latestProfile).toBe(other);
  expect(await getUserProfile(RUDO)).toBeNull();
});
