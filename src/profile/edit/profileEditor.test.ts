import { PROFILE_PHONE_NUMBER_REJECTION_DETAIL as NO_NUMBERS } from '../../answers/text/profileTextPolicy';
import type { UserProfile } from '../../services/profileRecords';
import { ApiError } from '../../services/requests/apiErrors';
import { emptyUserProfile } from '../../services/userProfileStore';
import {
  AUTO_SAVE_MS,
  changeAnswers,
  closeProfileEditor,
  followProfile,
  openProfileEditor,
  type ProfileEditor,
  takeBackEmptiedBio,
} from './profileEditor';
import { PROFILE_EDIT_MIN_INTERESTS_MESSAGE, PROFILE_EDIT_SAVE_FAILED_MESSAGE } from './profileEditRules';

const NUMBER = 'Call 0771234567';

const stored = (changes: Partial<UserProfile> = {}): UserProfile => ({
  ...emptyUserProfile('rudo@x.example'),
  bio: 'Baker & reader',
  religion: 'Christian',
  interests: ['Baking', 'Chess', 'Running'],
  prompts: [{ question: 'Sundays', answer: 'Slow' }],
  university: 'Africa University',
  classYear: 'Year 2',
  ...changes,
});

const onSaveProfile = jest.fn();
const onKeepChanges = jest.fn();
const alerts = () => [...document.querySelectorAll('dialog')].map(({ textContent }) => textContent);

const open = (profile = stored()): ProfileEditor =>
  openProfileEditor(profile, { onKeepChanges, onSaveProfile, onSaveVisibility: jest.fn(), onSaveGender: jest.fn() });

const rest = () => jest.advanceTimersByTimeAsync(AUTO_SAVE_MS);
const sent = () => onSaveProfile.mock.calls.map(([changes]) => changes);

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  onKeepChanges.mockReset();
  onSaveProfile.mockReset().mockResolvedValue(true);
  document.body.innerHTML = '';
});

afterEach(() => jest.useRealTimers());

test('a burst of changes is one save, of these alone; who looked and left has sent nothing', async () => {
  const editor = open();
  for (const bio of ['R', 'Re', 'Rea']) {
    changeAnswers(editor, { bio });
    await jest.advanceTimersByTimeAsync(AUTO_SAVE_MS - 1);
  }
  changeAnswers(editor, { religion: 'None' });
  expect(sent()).toEqual([]);
  await rest();
  expect(sent()).toEqual([{ bio: 'Rea', religion: 'None' }]);
  closeProfileEditor(editor);
  closeProfileEditor(open());
  await rest();
  expect([sent().length, alerts()]).toEqual([1, []]);
});

test('a choice is kept at once and a text when the fingers rest, but nothing that can’t be sent', async () => {
  const editor = open();
  changeAnswers(editor, { religion: 'None' });
  expect(onKeepChanges.mock.calls).toEqual([[{ religion: 'None' }]]);
  changeAnswers(editor, { bio: 'Reader' });
  changeAnswers(editor, { bio: 'Reader of' });
  await jest.advanceTimersByTimeAsync(300);
  changeAnswers(editor, { bio: NUMBER });
  await jest.advanceTimersByTimeAsync(300);
  expect(onKeepChanges.mock.calls.slice(1)).toEqual([[{ religion: 'None', bio: 'Reader of' }], [{ religion: 'None' }]]);
});

test('a school that can’t be sent isn’t sent with its year either', async () => {
  const editor = open();
  changeAnswers(editor, { university: NUMBER });
  changeAnswers(editor, { classYear: 'Year 3' });
  await rest();
  expect([onKeepChanges.mock.lastCall, sent()]).toEqual([[{}], []]);
});

test('an emptied bio isn’t sent, holds back nothing else, and is back when the member turns away', async () => {
  const editor = open();
  changeAnswers(editor, { bio: ' ', religion: 'None' });
  await rest();
  expect([sent(), editor.state.getState().answers.bio]).toEqual([[{ religion: 'None' }], ' ']);
  takeBackEmptiedBio(editor);
  expect(editor.state.getState().answers.bio).toBe('Baker & reader');
  closeProfileEditor(editor);
  expect([sent().length, alerts()]).toEqual([1, []]);
});

test('what the member leaves before its moment goes at once, with the year of the school', () => {
  const editor = open();
  changeAnswers(editor, { university: ' Other ' });
  closeProfileEditor(editor);
  expect(sent()).toEqual([{ university: '', classYear: '' }]);
});

test.each([
  ['a number in the bio stays behind, alone', {}, { bio: NUMBER }, [{ religion: 'None' }], NO_NUMBERS],
  [
    'a profile that is refused as it stands takes no change, and says why',
    { interests: ['Chess'] },
    {},
    [],
    PROFILE_EDIT_MIN_INTERESTS_MESSAGE,
  ],
])('%s', async (_, before, change, expected, reason) => {
  const editor = open(stored(before));
  changeAnswers(editor, { religion: 'None', ...change });
  await rest();
  expect([sent(), alerts()]).toEqual([expected, []]);
  closeProfileEditor(editor);
  expect(sent()).toEqual(expected);
  expect(alerts()).toEqual([expect.stringContaining(`Changes not saved${reason}`)]);
});

test('of several changes that the service refuses together, only the guilty one is lost', async () => {
  const refusal = new ApiError("Handles aren't allowed on profiles.", 400);
  onSaveProfile.mockImplementation(async (changes: Partial<UserProfile>) => {
    if (changes.bio) throw refusal;
    return true;
  });
  const editor = open();
  changeAnswers(editor, { bio: '@rudo', religion: 'None' });
  await rest();
  expect(sent()).toEqual([{ bio: '@rudo', religion: 'None' }, { bio: '@rudo' }, { religion: 'None' }]);
  expect(alerts()).toEqual([expect.stringContaining(`Couldn't save your profile${refusal.message}`)]);
  expect(editor.state.getState()).toMatchObject({
    refusal: { message: refusal.message, fields: ['bio'] },
    answers: { bio: '@rudo' },
  });

  // The text as it was refused isn't sent again; mended, it is.
  changeAnswers(editor, { drinking: 'Never' });
  await rest();
  expect(sent().slice(3)).toEqual([{ drinking: 'Never' }]);
  onSaveProfile.mockResolvedValue(true);
  changeAnswers(editor, { bio: 'Reader' });
  await rest();
  expect([sent().slice(4), editor.state.getState().refusal]).toEqual([[{ bio: 'Reader' }], null]);
});

test('without a network nothing is lost, and nobody is alarmed', async () => {
  onSaveProfile.mockResolvedValue('kept');
  const editor = open();
  changeAnswers(editor, { bio: 'Reader' });
  await rest();
  followProfile(editor, stored({ bio: 'Reader', unsent: ['bio'] }));
  expect([editor.state.getState().isWaiting, alerts()]).toEqual([true, []]);
  followProfile(editor, stored({ bio: 'Reader' }));
  expect(editor.state.getState().isWaiting).toBe(false);
});

test('a phone that can’t keep a change says so once for each reason', async () => {
  onSaveProfile.mockRejectedValue(new Error('Network request failed'));
  const editor = open();
  for (const bio of ['A', 'B']) {
    changeAnswers(editor, { bio });
    await rest();
  }
  expect(alerts()).toEqual([expect.stringContaining(PROFILE_EDIT_SAVE_FAILED_MESSAGE)]);
});

test('a change that the phone couldn’t keep goes again with the next one, and is named if it still can’t when the member leaves', async () => {
  onSaveProfile.mockRejectedValueOnce(new Error('Network request failed'));
  const editor = open();
  changeAnswers(editor, { bio: 'Reader' });
  await rest();
  expect(alerts()).toEqual([expect.stringContaining("Couldn't save your profile")]);
  document.querySelector<HTMLElement>('dialog button')?.click();
  onSaveProfile.mockRejectedValueOnce(new Error('Network request failed'));
  changeAnswers(editor, { religion: 'None' });
  await rest();
  onSaveProfile.mockRejectedValueOnce(new Error('Network request failed'));
  closeProfileEditor(editor);
  await rest();
  expect(sent()).toEqual([{ bio: 'Reader' }, { bio: 'Reader', religion: 'None' }, { bio: 'Reader', religion: 'None' }]);
  expect(alerts()).toEqual([expect.stringContaining('Changes not saved')]);
});

test('what another phone changed comes in, but for what is under the member’s hands', async () => {
  const editor = open();
  expect(editor.state.getState().answers.bio).toBe('Baker & reader');
  changeAnswers(editor, { bio: 'Reader ' });
  const { prompts } = editor.state.getState().answers;
  followProfile(editor, stored({ bio: 'Reader', religion: 'None' }));
  expect(editor.state.getState().answers).toMatchObject({ bio: 'Reader ', religion: 'None' });
  expect(editor.state.getState().answers.prompts).toBe(prompts);
});
