/*
 * Plays changes of address, verifications and accepted selfies against a held service, whose
 * requests wait until a test takes and answers them. A handler can therefore be looked at halfway,
 * with its request still open. The checks compare the shell's state with what the phone keeps: the
 * session, the profiles and the entries in localStorage. All tests share these stores, so each one
 * starts from a fresh sign-in, and some sign in again with a profile of their own.
 */
import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { loadBrowserFiles, writeFile } from '../../device/files';
import { keyValueStore } from '../../device/keyValueStore';
import { loadBrowserDatabases } from '../../device/sqlite';
import { enqueueProfilePhoto } from '../../media/photoQueue';
import { getProfilePhotoQueueSnapshot } from '../../media/photoQueueNews';
import { paymentRecords } from '../../meets/checkout/paymentRecord';
import { readDueDraft } from '../../onboarding/draft/onboardingDraftQueue';
import { queueOnboardingDraftSync } from '../../onboarding/draft/onboardingDraftSync';
import { type HeldService, holdService, makeSession, makeToken } from '../../services/requests/scriptedService';
import { setSessionInvalidationHandler } from '../../services/session/accountHandlers';
import { saveDataOwner } from '../../services/session/dataOwner';
import { atMemberEntry } from '../../services/session/memberStorage';
import { getSessionRaw, saveSession } from '../../services/session/sessionStore';
import { refreshSessionShared } from '../../services/session/tokenRefresh';
import { getUserProfile } from '../../services/userProfileStore';
import { captureProfileScope, commitProfile, isProfileScopeStillCurrent } from '../ownProfile/profileCommit';
import { signInMember } from '../scriptedMember';
import { getShell, setShell, shellAccountKey, shellState } from '../shellState';
import { bootstrap } from '../start/bootstrap';
import { bringBack, playRoutes, recordPhone } from '../start/scriptedStart';
import {
  completeEmailVerification,
  followNewAddresses,
  onEmailChanged,
  onFaceFallbackAccepted,
} from './emailGateHandlers';

const NEW = 'moyo@x.example';
/**
 * The "username:" prefix is what makes onEmailChanged keep this key instead of making one from the
 * new address.
 */
const ANN = 'username:ann';
const WRITING = 'livoza_prompt_writing_v1:';
/**
 * Holds no address, so a move has to rewrite the owner inside the stored messages and not the name
 * of the entry.
 */
const OUTBOX = 'livoza_chat_outbox:5';

let service: HeldService;
const latest = () => getShell().latestProfile;

/** It was changed on another phone. */
async function hearNewAddress(): Promise<void> {
  // Not awaited yet: the refresh can't end before its request is answered below, so waiting here
  // would hang.
  const refresh = refreshSessionShared(makeSession(RUDO));
  const tokens = { access_token: makeToken(), refresh_token: 'refresh-2' };
  // The answer names another account than the session that asked. That difference is what reaches
  // the listener of followNewAddresses as a rename.
  await (await service.next('POST /auth/refresh')).answer(200, { ...tokens, email: NEW, account_key: NEW });
  await refresh;
}

beforeEach(async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  service = holdService();
  await signInMember(finishedProfile({ emailVerified: true, accountVerified: true }));
});

afterEach(() => {
  // The handler is kept outside the mocks, so restoring them would leave one test's handler in
  // place for the next.
  setSessionInvalidationHandler(null);
  jest.restoreAllMocks();
});

test('a new address takes everything along, and the tokens that were renewed meanwhile', async () => {
  await Promise.all([loadBrowserDatabases(), loadBrowserFiles()]);
  await writeFile('file:///cache/1.jpg', new Blob(['jpeg']));
  await enqueueProfilePhoto('file:///cache/1.jpg');
  const now = Date.now();
  // The owner stands inside the message as well, and has to follow the account to its new key.
  const message = { localId: -1, clientId: 'a', ownerKey: RUDO, body: 'Hi', createdAt: now, updatedAt: now };
  await keyValueStore.setItem(OUTBOX, JSON.stringify([message]));
  await queueOnboardingDraftSync(RUDO, { step: 12, values: { bio: 'Baker' }, trigger: 'back' });
  await atMemberEntry(WRITING, (key) => keyValueStore.setItem(key, 'half an answer'));
  await paymentRecords.create({
    version: 2,
    ownerKey: RUDO,
    recoveryToken: 'b0daa52ef4014185831fcbbc80b83859',
    phase: 'PRE_INIT',
    mode: 'RECONCILING',
    startedAt: now,
    requestMetadata: { amount: 5 },
  });
  // Saved to the store and not through setShell, as a refresh during the change would do it. A
  // change built from the shell's older session would bring the old refresh token back.
  await saveSession(makeSession(RUDO, makeToken(), 'refresh-2'));

  await onEmailChanged(NEW);
  // Without keepAccountVerified the gate closes, and accountVerified falls back to whether the
  // phone number was verified, which is why the profile below has false although it began with
  // true.
  expect([shellAccountKey(), latest()?.accountKey, getShell().emailGateOpen]).toEqual([NEW, NEW, false]);
  expect(await getSessionRaw()).toMatchObject({ email: NEW, accountKey: NEW, refreshToken: 'refresh-2' });
  expect(getShell().session?.refreshToken).toBe('refresh-2');
  expect(await paymentRecords.read(NEW)).toMatchObject({ requestMetadata: { amount: 5 } });
  expect([await getUserProfile(RUDO), await getUserProfile(NEW)]).toMatchObject([
    null,
    { name: 'Rudo', email: NEW, emailVerified: false, accountVerified: false },
  ]);
  expect(getProfilePhotoQueueSnapshot()).toHaveLength(1);
  expect(await atMemberEntry(WRITING, keyValueStore.getItem)).toBe('half an answer');
  expect(await keyValueStore.getItem(OUTBOX)).toContain(`"ownerKey":"${NEW}"`);
  // Joins name and value of each entry, so an old address left inside a stored text counts as much
  // as one left in a name. Zero for the old key means that neither remains.
  const namesOf = (key: string) => Object.entries(localStorage).filter((entry) => entry.join().includes(key)).length;
  expect([await readDueDraft(NEW), namesOf(RUDO)]).toMatchObject([{ values: { bio: 'Baker' } }, 0]);
});

test('the same address in other letters loses nothing that lies under it', async () => {
  await atMemberEntry(WRITING, (key) => keyValueStore.setItem(key, 'half an answer'));
  // Where both spellings lead to one storage name, a move that writes the new entry and then
  // removes the old one would erase what it has just written.
  await onEmailChanged(RUDO.toUpperCase());
  expect(await atMemberEntry(WRITING, keyValueStore.getItem)).toBe('half an answer');
});

test('an address that was changed on another phone comes with new tokens, and what is changed next is kept', async () => {
  // Has to listen before the refresh is answered, or the rename passes unheard and the shell stays
  // with the old key.
  const stop = followNewAddresses();
  await hearNewAddress();
  expect([shellAccountKey(), getShell().session?.refreshToken]).toEqual([NEW, 'refresh-2']);
  const scope = captureProfileScope();
  // The order of the spreads matters: latest() brings the new address and key over the scripted
  // defaults, and the changed bio comes last. A commit under the old key would be refused as
  // another account's.
  expect(await commitProfile({ ...finishedProfile(), ...latest(), bio: 'Miller' }, {}, scope)).toBe(true);
  expect(await isProfileScopeStillCurrent(scope)).toBe(true);
  expect([await getUserProfile(RUDO), await getUserProfile(NEW)]).toMatchObject([null, { bio: 'Miller', email: NEW }]);
  stop();
});

test.each([
  { where: 'here', change: () => onEmailChanged(NEW) },
  { where: 'on another phone', change: hearNewAddress },
])(
  'what the member has seen is known from the first moment under an address that was changed $where',
  async ({ change }) => {
    const mark = 'livoza_verify_prompt_seen:';
    await keyValueStore.setItem(mark + RUDO, '1');
    const found: (string | null)[] = [];
    // Looks at the mark on each change of the shell while the new key is in force. The first look
    // counts: a mark that came later would let a prompt show again. In onEmailChanged this holds
    // because shareSeenMarks runs before changeSession.
    const stops = [
      followNewAddresses(),
      shellState.subscribe(() => shellAccountKey() === NEW && found.push(localStorage.getItem(mark + NEW))),
    ];
    await change();
    expect(found[0]).toBe('1');
    for (const stop of stops) stop();
  },
);

test('a closed app that cuts off the move to a new address, wherever, goes on with it at the next start', async () => {
  await saveDataOwner(makeSession(RUDO));
  await queueOnboardingDraftSync(RUDO, { step: 12, values: { bio: 'Baker' }, trigger: 'back' });
  // Records from before the change on, so that each recorded moment can serve as the point where
  // the app was closed.
  const moments = recordPhone();
  await onEmailChanged(NEW);
  jest.restoreAllMocks();
  // Restoring the mocks also gave console.warn its voice back.
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  playRoutes({});
  const accountKeys = new Set<string>();
  for (const phone of moments) {
    bringBack(phone);
    await bootstrap();
    const accountKey = shellAccountKey();
    accountKeys.add(accountKey);
    expect([getShell().userProfile, await readDueDraft(accountKey)]).toMatchObject([
      { name: 'Rudo', accountKey },
      { values: { bio: 'Baker' } },
    ]);
  }
  // A start that stayed with the old address would add a second key. The check also fails if no
  // moment was recorded, as the set would then be empty.
  expect([...accountKeys]).toEqual([NEW]);
});

test('a member with a user name keeps the account key, and from the settings also the open gate', async () => {
  await signInMember(finishedProfile({ accountKey: ANN, email: ANN, accountVerified: true }));
  await atMemberEntry(WRITING, (key) => keyValueStore.setItem(key, 'half an answer'));
  const mark = `livoza_add_song_prompt_seen:${ANN}`;
  await keyValueStore.setItem(mark, '1');
  // The key stays, so moveMember goes on to what lies under the session's email. Seen marks are
  // shared there and not moved, since the old name is still the account key. The option keeps the
  // gate open.
  await onEmailChanged(NEW, { keepAccountVerified: true });
  expect(await keyValueStore.getItem(mark)).toBe('1');
  expect(await atMemberEntry(WRITING, keyValueStore.getItem)).toBe('half an answer');
  expect([shellAccountKey(), getShell().session?.email, getShell().emailGateOpen]).toEqual([ANN, NEW, true]);
  expect(await getUserProfile(ANN)).toMatchObject({ email: NEW, accountKey: ANN, accountVerified: true });
});

test('a verified member goes on at once; a dead session is explained and signed out', async () => {
  const signOut = jest.fn();
  setSessionInvalidationHandler(signOut);
  // The order counts: signOut's calls are never cleared, so the case that signs out must come
  // last.
  for (const { status, detail, signedOut } of [
    { status: 500, detail: 'Try later', signedOut: false },
    { status: 403, detail: 'User not found', signedOut: true },
  ]) {
    // Takes away a dialog of the case before, which would otherwise be found again.
    document.body.innerHTML = '';
    await signInMember(finishedProfile());
    setShell({ emailGateOpen: false, faceFallbackChosen: true });
    const verified = completeEmailVerification('phone');
    // Once this request is out, the gate must already be open: the state is checked before any
    // answer, so the member doesn't wait for the service.
    const get = await service.next('GET /profiles/me');
    expect(getShell()).toMatchObject({
      emailGateOpen: true,
      faceFallbackChosen: false,
      latestProfile: { phoneVerified: true, accountVerified: true },
    });
    await get.answer(status, { detail });
    await verified;
    expect([document.querySelector('dialog h2')?.textContent ?? null, signOut.mock.calls.length > 0]).toEqual([
      signedOut ? 'Log in again' : null,
      signedOut,
    ]);
  }
});

const SELFIE = 'https://media/me.jpg';

test('a selfie opens the email gate also when the service does not vouch for the account, which is not kept as verified', async () => {
  await signInMember(finishedProfile({ accountVerified: false }));
  setShell({ emailGateOpen: false, faceFallbackChosen: true });
  const result = { url: 'x', faceDetected: true, profileVerificationPrechecked: true, accountFaceVerified: false };
  const accepted = onFaceFallbackAccepted(SELFIE, result);
  // The failed refresh brings no profile, so the checks below see what the handler itself has set.
  await (await service.next('GET /profiles/me')).answer(500);
  await accepted;
  expect(getShell()).toMatchObject({
    emailGateOpen: true,
    faceFallbackChosen: false,
    session: { accountFaceVerified: false, profileVerificationPrechecked: true },
    latestProfile: { accountVerified: false, profileVerificationPrechecked: true },
  });
  expect(await getSessionRaw()).toMatchObject({ accountFaceVerified: false });
});

test('a passed selfie check opens the email gate, and the session remembers it', async () => {
  // Because verification is required, the selfie's address is kept in the profile. It comes from
  // the first argument, not from the url in the result.
  await signInMember(finishedProfile({ requiresProfileVerification: true, accountVerified: false }));
  setShell({ emailGateOpen: false });
  const result = { url: 'x', faceDetected: true, profileVerificationPrechecked: true, accountFaceVerified: true };
  const accepted = onFaceFallbackAccepted(SELFIE, result);
  await (await service.next('GET /profiles/me')).answer(500);
  await accepted;
  expect(getShell()).toMatchObject({
    emailGateOpen: true,
    session: { accountFaceVerified: true, profileVerificationPrechecked: true },
    latestProfile: { profileVerificationPrechecked: true, preOnboardingSelfieUrl: SELFIE },
  });
  expect(await getSessionRaw()).toMatchObject({ accountFaceVerified: true });
});
