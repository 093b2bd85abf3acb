import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { hideMessage } from '../../chat/conversation/messagesStore';
import { updateQueuedChatMessages } from '../../chat/outbox/outboxStore';
import { queueOwnMessage } from '../../chat/outbox/ownMessages';
import { keyValueStore } from '../../device/keyValueStore';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { settle } from '../../device/scriptedSettle';
import { secureStore } from '../../device/secureStore';
import { saveOwnWriting } from '../../meets/groupChat/unsentMeetMessages';
import { saveFreeTimes } from '../../onboarding/wizard/freeTimes';
import { sendRatingWords } from '../../prompts/ratingWords';
import { keepMatchmakerAnswer } from '../../services/api/matchmakerApi';
import { type HeldService, holdService } from '../../services/requests/scriptedService';
import { lapseSession } from '../../services/session/sessionStore';
import { getUserProfile } from '../../services/userProfileStore';
import { followAcceptedDrafts, onStepDraftSave } from '../ownProfile/onboardingHandlers';
import { onSaveProfile } from '../ownProfile/profileSaves';
import { nextSave, signInMember } from '../scriptedMember';
import { getShell } from '../shellState';
import { logOut } from './logOut';
import { followSessionLapse } from './signOut';

let service: HeldService;
const alert = () => document.querySelector('dialog');

const SUNDAY = { weekday: 6, hour: 14, minute: 0, day: 'Sunday', time: '2 PM' };
const WISH = { id: 7, occasion: { trigger: 'match', store: 'play' }, feedback: 'Larger letters' } as const;

async function answerUnheard(answer: Promise<unknown>): Promise<void> {
  const failure = answer.catch(() => {});
  const [call = ''] = await service.waiting();
  await (await service.next(call)).answer(503);
  await failure;
}

beforeEach(async () => {
  document.body.innerHTML = '';
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  service = holdService();
  await signInMember(finishedProfile());
});

afterEach(() => jest.restoreAllMocks());

test('who logs out during a slow save has saved it', async () => {
  const save = onSaveProfile({ bio: 'Reader' }, { keepUnheard: true });
  const put = await nextSave(service);
  const leaving = logOut();
  expect(await service.waiting()).toEqual([]);
  expect(getShell()).toMatchObject({ signedIn: true, sendingLastChanges: true });
  await put.answer(200, { status: 'active' });
  await leaving;
  expect([await save, getShell().signedIn, await getUserProfile(RUDO), alert()]).toEqual([true, false, null, null]);
});

test('who logs out with a change that nobody could hear decides whether it may be lost', async () => {
  const save = onSaveProfile({ bio: 'Reader' }, { keepUnheard: true });
  await (await nextSave(service)).answer(503);
  expect(await save).toBe('kept');
  const leaving = logOut();
  const again = await nextSave(service);
  expect(again.body).toMatchObject({ bio: 'Reader' });
  await again.answer(503);
  await leaving;
  expect([getShell().signedIn, getShell().latestProfile?.bio]).toEqual([true, 'Reader']);
  const button = [...(alert()?.querySelectorAll('button') ?? [])].find((one) => one.textContent === 'Log out');
  button?.click();
  while (getShell().signedIn) await service.waiting();
  expect(await getUserProfile(RUDO)).toBeNull();
});

test('a message that nobody has yet is sent before a log-out, or the member decides whether it may be lost', async () => {
  await startPhoneWith();
  await signInMember(finishedProfile());
  const onLine = jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await queueOwnMessage(12, { body: 'See you at six' });
  await logOut();
  expect([getShell().signedIn, alert()?.textContent]).toEqual([true, expect.stringContaining('latest messages')]);

  onLine.mockReturnValue(true);
  const leaving = logOut();
  const sent = await service.next('POST /messages/12');
  await sent.answer(200, { ...sent.body, id: 500, sender_id: 1, created_at: new Date().toISOString() });
  await leaving;
  expect([sent.body.body, getShell().signedIn]).toEqual(['See you at six', false]);
});

const lapseUnheard = async () => localStorage.setItem('secure:livoza_last_auth_at', '1');

test.each([
  { name: 'before the log-out, with a message unsent', lapse: lapseUnheard, isUnsent: true },
  { name: 'before the log-out, with nothing unsent', lapse: lapseUnheard, isUnsent: false },
  {
    name: 'as it begins',
    lapse: async () => {
      const { getItem } = secureStore;
      // As on a phone, so that the shell hears of it last.
      jest.spyOn(secureStore, 'getItem').mockImplementation((key) => settle().then(() => getItem(key)));
      await lapseSession();
    },
    isUnsent: true,
  },
  {
    name: 'while the message is sent',
    lapse: async () => {
      const sent = await service.next('POST /messages/12');
      await lapseSession();
      await sent.answer(401);
    },
    isUnsent: true,
  },
])('whoever logs out of a session that lapsed loses nothing that is unsent: $name', async ({ lapse, isUnsent }) => {
  await startPhoneWith();
  await signInMember(finishedProfile());
  const stop = followSessionLapse();
  if (isUnsent) await queueOwnMessage(12, { body: 'See you at six' });
  const lapsing = lapse();
  await logOut();
  await lapsing;
  await service.waiting();
  stop();
  const alerts = [...document.querySelectorAll('dialog')].map((dialog) => dialog.getAttribute('aria-label'));
  expect([getShell().signedIn, alerts]).toEqual([false, ['Please log in again']]);
  const left = [await keyValueStore.getItem('livoza_chat_outbox:12'), await getUserProfile(RUDO)];
  expect(left.map(Boolean)).toEqual([isUnsent, isUnsent]);
});

test.each([
  { what: 'deleted', change: async () => hideMessage(12, 7), call: 'DELETE /messages/12/7' },
  { what: 'answered', change: () => answerUnheard(keepMatchmakerAnswer(true)), call: 'PUT /matchmaker/answer' },
  { what: 'chosen', change: () => answerUnheard(saveFreeTimes([SUNDAY])), call: 'POST /dates/free-times' },
  { what: 'wished for', change: () => answerUnheard(sendRatingWords(WISH)), call: 'POST /app-rating/answer' },
])('a log-out first tells the service what was $what without a network', async ({ change, call }) => {
  await startPhoneWith();
  await signInMember(finishedProfile());
  await change();
  const leaving = logOut();
  const news = await service.next(call);
  expect(getShell().signedIn).toBe(true);
  await news.answer(200, {});
  await leaving;
  expect(getShell().signedIn).toBe(false);
});

test.each([
  {
    name: 'to a match',
    write: async () => {
      await queueOwnMessage(12, { body: 'See you at six' });
      await updateQueuedChatMessages(12, (items) => items.map((item) => ({ ...item, status: 'failed' })));
    },
  },
  {
    name: 'to a group',
    write: () =>
      saveOwnWriting(7, {
        draft: '',
        unsent: [{ clientId: 'meet-1', body: 'Who drives?', writtenAt: new Date().toISOString(), isSending: false }],
      }),
  },
  {
    name: 'which the disk doesn’t give',
    write: async () => {
      await queueOwnMessage(12, { body: 'See you at six' });
      const { getItem } = keyValueStore;
      const isQueue = (key: string) => key === 'livoza_chat_outbox:12';
      jest
        .spyOn(keyValueStore, 'getItem')
        .mockImplementation((key) => (isQueue(key) ? Promise.reject(new Error('No disk')) : getItem(key)));
    },
  },
])('a message that can’t be sent is not lost without a question: $name', async ({ write }) => {
  await startPhoneWith();
  await signInMember(finishedProfile());
  await write();
  await logOut();
  expect([getShell().signedIn, alert()?.textContent]).toEqual([true, expect.stringContaining('latest messages')]);
  expect(await service.waiting()).toEqual([]);
});

test('who logs out of the wizard has said all of it, or decides whether it may be lost', async () => {
  const DRAFT = 'PATCH /profiles/me/onboarding-draft';
  await signInMember(finishedProfile({ hasCompletedOnboarding: false, profileStatus: 'draft' }));
  const stop = followAcceptedDrafts();
  await onStepDraftSave({ step: 0, values: { name: 'Rudo-Anne' }, trigger: 'back' });
  const leaving = logOut();
  await (await service.next(DRAFT)).answer(503);
  await leaving;
  expect([getShell().signedIn, alert()?.textContent]).toEqual([true, expect.stringContaining('Changes not saved')]);

  await onStepDraftSave({ step: 0, values: { name: 'Rudo-Anne' }, trigger: 'back' });
  const leavingAgain = logOut();
  const draft = await service.next(DRAFT);
  expect(draft.body).toMatchObject({ values: { name: 'Rudo-Anne' } });
  await draft.answer(200, { status: 'draft' });
  await leavingAgain;
  expect(getShell().signedIn).toBe(false);
  stop();
});

test.each([
  { name: 'has reached the service', status: 200, staysIn: false },
  { name: 'still waits', status: 503, staysIn: true },
])(
  'a switch of the wizard holds up a log-out until the service has it: its draft $name',
  async ({ status, staysIn }) => {
    await signInMember(finishedProfile({ hasCompletedOnboarding: false, profileStatus: 'draft' }));
    const stop = followAcceptedDrafts();
    await onStepDraftSave({ step: 10, values: { showReligion: false }, trigger: 'back' });
    const draft = await service.next('PATCH /profiles/me/onboarding-draft');
    expect(draft.body).toMatchObject({ values: { showReligion: false } });
    await draft.answer(status, { status: 'draft' });
    await logOut();
    expect([getShell().signedIn, alert() !== null]).toEqual([staysIn, staysIn]);
    stop();
  },
);
