import { finishedProfile } from '../../answers/scriptedProfile';
import { getCurrentPosition, getLocationPermission, requestLocationPermission } from '../../device/location';
import { steerPhone } from '../../device/steering';
import { tellOfPhotoQueue } from '../../media/photoQueueNews';
import { getMatchmakerState, keepMatchmakerAnswer } from '../../services/api/matchmakerApi';
import { deleteMyPhoto, fetchMyPhotos, type ProfilePhotoRecord } from '../../services/api/photoApi';
import type { OnboardingStepDraft } from '../../services/onboardingDraftValues';
import type { UserProfile } from '../../services/profileRecords';
import { getFreeTimeQuestion, saveFreeTimes } from './freeTimes';
import { openWizard } from './openWizard';
import { answer, createWizard, currentStep, takeProfile, toggleVisibility, type Wizard } from './wizard';
import { launchProfile, takeRefusal } from './wizardLaunch';
import { skipLocation, takeCurrentLocation } from './wizardLocation';
import { pressBack, pressContinue, stepMessage } from './wizardMoves';
import { skipNotifications } from './wizardNotifications';
import { removePhoto } from './wizardPhotos';
import { openPrompt, removePrompt, savePrompt, writePrompt, writtenPrompt } from './wizardPrompts';
import { answerMatchmaker, toggleFreeTime } from './wizardQuestions';
import { stepNumber, WIZARD_STEPS, type WizardStep } from './wizardSteps';
import { goToStep, skipStep } from './wizardWalk';

jest.mock('../../device/location');
jest.mock('../../services/api/photoApi');
jest.mock('../../services/api/matchmakerApi');
jest.mock('./freeTimes', () => ({
  ...jest.requireActual('./freeTimes'),
  getFreeTimeQuestion: jest.fn(),
  saveFreeTimes: jest.fn(),
}));

const EVENING = { weekday: 2, hour: 18, minute: 0, day: 'Wednesday', time: '6 PM' };
const REFUSAL = 'That is not allowed on profiles.';

const { hasCompletedOnboarding, profileStatus, ...PROFILE } = finishedProfile();

interface Save extends OnboardingStepDraft {
  accept: () => void;
  refuse: () => void;
}

let saves: Save[] = [];
let completed: unknown[] = [];
let close = () => {};

const tick = (milliseconds = 0) => jest.advanceTimersByTimeAsync(milliseconds);
const lastSave = () => saves.at(-1) as Save;
const messageOf = (wizard: Wizard) => stepMessage(wizard.state.getState());

/** The wizard at a step that has been there long enough to be pressed. */
async function openAt(step: WizardStep, profile: Partial<UserProfile> = PROFILE): Promise<Wizard> {
  const wizard = createWizard({
    profile,
    step: stepNumber(step),
    queue: [],
    shell: {
      onDraftChange: () => {},
      onStepChange: () => {},
      onStepDraftSave: (draft) =>
        new Promise((resolve, reject) => {
          saves.push({ ...draft, accept: resolve, refuse: () => reject(new Error(REFUSAL)) });
        }),
      onNotificationPermissionGranted: () => {},
      onComplete: (values) => completed.push(values),
    },
  });
  close = openWizard(wizard);
  await tick(500);
  return wizard;
}

/** A call that the test ends. */
function hold<Result>(mock: jest.Mock | jest.MockedFunction<() => Promise<Result>>) {
  let end: (result: Result) => void = () => {};
  let fail: () => void = () => {};
  (mock as jest.Mock).mockImplementationOnce(
    () =>
      new Promise<Result>((resolve, reject) => {
        end = resolve;
        fail = () => reject(new Error('No network'));
      }),
  );
  return { end: (result: Result) => end(result), fail: () => fail() };
}

beforeEach(() => {
  jest.useFakeTimers();
  localStorage.clear();
  saves = [];
  completed = [];
  jest.mocked(fetchMyPhotos).mockRejectedValue(new Error('No network'));
  jest.mocked(deleteMyPhoto).mockResolvedValue();
  jest.mocked(getLocationPermission).mockResolvedValue({ status: 'denied', canAskAgain: true });
  jest.mocked(getMatchmakerState).mockResolvedValue({
    available: true,
    enabled: false,
    ask: true,
    ask_first: false,
    ask_at_signup: true,
  });
  jest.mocked(getFreeTimeQuestion).mockResolvedValue({ ask: true, title: '', body: '', max: 2, choices: [EVENING] });
});
afterEach(() => {
  close();
  jest.useRealTimers();
});

test.each(WIZARD_STEPS.slice(0, -1).filter((step) => step !== 'song'))(
  'a double tap on Continue answers one step: %s',
  async (step) => {
    const wizard = await openAt(step, { ...PROFILE, university: 'Midlands State University' });
    wizard.state.setState({ matchmakerChoice: true, chosenTimes: ['2:18:0'] });
    void pressContinue(wizard);
    void pressContinue(wizard);
    await tick();
    lastSave().accept();
    await tick();
    const next = currentStep(wizard);
    // On the step that has just come.
    void pressContinue(wizard);
    await tick(300);
    expect([saves.length, currentStep(wizard)]).toEqual([1, next]);
    expect(next).not.toBe(step);
  },
);

test.each<{ step: WizardStep; skip: (wizard: Wizard) => void }>([
  { step: 'location', skip: skipLocation },
  { step: 'school', skip: (wizard) => skipStep(wizard, 'school', { university: '' }) },
  { step: 'notifications', skip: skipNotifications },
])('a double tap that skips the $step skips one step, also while Continue waits there', async ({ step, skip }) => {
  const wizard = await openAt(step);
  wizard.state.setState({ matchmakerChoice: true });
  void pressContinue(wizard);
  saves = [];
  skip(wizard);
  skip(wizard);
  await tick(500);
  const next = currentStep(wizard);
  expect(saves.map((save) => [save.step, save.trigger])).toEqual([[stepNumber(step), 'skip']]);
  // The next one takes a press at once.
  void pressContinue(wizard);
  lastSave().accept();
  await tick();
  expect(currentStep(wizard)).not.toBe(next);
});

test('Back during a save leads back, and nothing of the save is heard of', async () => {
  const wizard = await openAt('bio');
  void pressContinue(wizard);
  const save = lastSave();
  await tick(300);
  pressBack(wizard);
  save.refuse();
  await tick(2000);
  expect([currentStep(wizard), messageOf(wizard)]).toEqual(['intent', '']);
});

test('a refusal in time keeps the member on the step', async () => {
  const wizard = await openAt('bio');
  void pressContinue(wizard);
  await tick(1000);
  lastSave().refuse();
  await tick();
  expect([currentStep(wizard), messageOf(wizard)]).toEqual(['bio', REFUSAL]);
});

test('a late refusal is told where the member is, and stands on its step until the answer changes', async () => {
  const wizard = await openAt('bio');
  void pressContinue(wizard);
  const save = lastSave();
  await tick(2000);
  expect([currentStep(wizard), messageOf(wizard)]).toEqual(['interests', '']);
  save.refuse();
  await tick();
  expect(messageOf(wizard)).toBe(REFUSAL);
  pressBack(wizard);
  answer(wizard, { intent: 'Friendship' });
  expect([currentStep(wizard), messageOf(wizard)]).toEqual(['bio', REFUSAL]);
  answer(wizard, { bio: 'Baker' });
  expect(messageOf(wizard)).toBe('');
});

test('what the service refuses of the whole profile stands on the review until any answer changes', async () => {
  const wizard = await openAt('review');
  takeRefusal(wizard, { step: stepNumber('review'), message: REFUSAL });
  pressBack(wizard);
  await tick(500);
  goToStep(wizard, stepNumber('review'));
  answer(wizard, { photos: ['https://media/3.jpg', ...PROFILE.photos] });
  expect(messageOf(wizard)).toBe(REFUSAL);
  answer(wizard, { bio: 'Baker' });
  expect(messageOf(wizard)).toBe('');
});

test('a late refusal of a text that was written anew meanwhile says nothing', async () => {
  const wizard = await openAt('bio');
  void pressContinue(wizard);
  const save = lastSave();
  await tick(2000);
  pressBack(wizard);
  answer(wizard, { bio: 'Baker' });
  save.refuse();
  await tick();
  expect([currentStep(wizard), messageOf(wizard)]).toEqual(['bio', '']);
});

test('Back while the free times are saved stays back', async () => {
  const wizard = await openAt('freeTimes');
  const call = hold<void>(jest.mocked(saveFreeTimes));
  toggleFreeTime(wizard, '2:18:0');
  void pressContinue(wizard);
  await tick(100);
  pressBack(wizard);
  call.end();
  await tick(100);
  expect([currentStep(wizard), wizard.state.getState().chosenTimes]).toEqual(['matchmaker', ['2:18:0']]);
});

test('free times that the service refuses stay chosen, and the member on their step', async () => {
  const wizard = await openAt('freeTimes');
  jest.mocked(saveFreeTimes).mockRejectedValueOnce(new Error(REFUSAL));
  toggleFreeTime(wizard, '2:18:0');
  await pressContinue(wizard);
  expect([currentStep(wizard), messageOf(wizard), saves]).toEqual(['freeTimes', REFUSAL, []]);
  expect(wizard.state.getState().chosenTimes).toEqual(['2:18:0']);
});

const TIMES_NOT_SAVED = "Your free times didn't save. Go back to try again.";

test.each([
  { name: 'are chosen again, and the review tells of it', at: 'review', message: TIMES_NOT_SAVED, chosen: 1 },
  { name: 'are chosen again for whoever has yet to come there', back: 2, at: 'matchmaker', message: '', chosen: 1 },
  { name: 'no longer matter once others went out', back: 1, isReplaced: true, at: 'review', message: '', chosen: 0 },
])('free times that a slow service refuses $name', async ({ back = 0, isReplaced, at, message, chosen }) => {
  const wizard = await openAt('freeTimes');
  const call = hold<void>(jest.mocked(saveFreeTimes));
  const send = async () => {
    toggleFreeTime(wizard, '2:18:0');
    void pressContinue(wizard);
    await tick(2000);
  };
  await send();
  expect([currentStep(wizard), wizard.state.getState().chosenTimes]).toEqual(['review', []]);
  for (let press = 0; press < back; press += 1) {
    pressBack(wizard);
    await tick(500);
  }
  if (isReplaced) await send();
  call.fail();
  await tick();
  expect([currentStep(wizard), messageOf(wizard)]).toEqual([at, message]);
  expect(wizard.state.getState().chosenTimes).toHaveLength(chosen);
});

test('an answer to the matchmaker moves only a member who is still there', async () => {
  const wizard = await openAt('matchmaker');
  const call = hold(jest.mocked(keepMatchmakerAnswer) as jest.Mock);
  void answerMatchmaker(wizard, true);
  pressBack(wizard);
  const left = currentStep(wizard);
  call.end(undefined);
  await tick();
  expect([currentStep(wizard), wizard.state.getState().matchmakerChoice]).toEqual([left, true]);
});

test('an answer that the matchmaker can’t hear now holds nobody back', async () => {
  const wizard = await openAt('matchmaker');
  jest.mocked(keepMatchmakerAnswer).mockRejectedValueOnce(new Error('No network'));
  void pressContinue(wizard);
  await answerMatchmaker(wizard, false);
  expect([currentStep(wizard), saves]).toEqual(['matchmaker', []]);
  void pressContinue(wizard);
  lastSave().accept();
  await tick();
  expect([currentStep(wizard), saves.length]).toEqual(['freeTimes', 1]);
});

test('what was hidden is told with every later save', async () => {
  const wizard = await openAt('ethnicity');
  toggleVisibility(wizard, 'showEthnicity');
  void pressContinue(wizard);
  lastSave().accept();
  await tick(500);
  void pressContinue(wizard);
  expect(saves.map(({ step, values }) => [step, values.showEthnicity])).toEqual([
    [6, false],
    [7, false],
  ]);
});

test('answers from another phone come in, but not over what is being written here', async () => {
  const wizard = await openAt('height');
  answer(wizard, { height: '17', phone: '+263 ' });
  await tick(400);
  // The profile as the reports left it: neither half a height nor a space is part of it.
  takeProfile(wizard, { ...PROFILE, phone: '+263', heightUnit: 'ft' });
  expect(wizard.state.getState().answers).toMatchObject({ height: '17', phone: '+263 ' });
  answer(wizard, { bio: 'Baker, and' });
  takeProfile(wizard, { ...PROFILE, phone: '+263', heightUnit: 'ft', bio: 'From afar', intent: 'Friendship' });
  expect(wizard.state.getState().answers).toMatchObject({ height: '17', bio: 'Baker, and', intent: 'Friendship' });
});

test('photos that another phone added or took out follow, beside one that waits here', async () => {
  const wizard = await openAt('bio');
  answer(wizard, { photos: ['file:///queue/a.jpg', ...PROFILE.photos] });
  await tick(400);
  takeProfile(wizard, { ...PROFILE, photos: ['file:///queue/a.jpg', 'https://media/2.jpg', 'https://media/3.jpg'] });
  const photos = () => wizard.state.getState().answers.photos;
  expect(photos()).toEqual(['file:///queue/a.jpg', 'https://media/2.jpg', 'https://media/3.jpg']);
  jest.mocked(fetchMyPhotos).mockResolvedValue([{ id: 4, url: 'https://media/4.jpg' } as ProfilePhotoRecord]);
  goToStep(wizard, stepNumber('photos'));
  await tick();
  expect(photos()).toEqual(['file:///queue/a.jpg', 'https://media/4.jpg']);
});

test('a photo that was taken out doesn’t come back with an older list of the service', async () => {
  const photos = [1, 2, 3].map((id) => ({ id, url: `https://media/${id}.jpg` }) as ProfilePhotoRecord);
  const list = hold<ProfilePhotoRecord[]>(jest.mocked(fetchMyPhotos));
  const wizard = await openAt('photos');
  jest.mocked(fetchMyPhotos).mockResolvedValue(photos);
  await removePhoto(wizard, 'https://media/1.jpg');
  expect(jest.mocked(deleteMyPhoto).mock.calls).toEqual([[1]]);
  list.end(photos);
  await tick();
  expect(wizard.state.getState().answers.photos).toEqual(['https://media/2.jpg', 'https://media/3.jpg']);
});

test('a photo that was removed while it uploaded leaves the wizard, and so does one that the service no longer has', async () => {
  const photos = ['https://media/8.jpg', 'https://media/9.jpg'];
  const wizard = await openAt('photos', { ...PROFILE, photos });
  tellOfPhotoQueue({ type: 'withdrawn', remoteUrl: photos[1] as string });
  expect(wizard.state.getState().answers.photos).toEqual([photos[0]]);
  jest.mocked(fetchMyPhotos).mockResolvedValue([]);
  await removePhoto(wizard, photos[0] as string);
  expect(wizard.state.getState().answers.photos).toEqual([]);
});

test('a removal that fails after the wizard has ended is told all the same', async () => {
  const wizard = await openAt('photos');
  const lookUp = hold<ProfilePhotoRecord[]>(jest.mocked(fetchMyPhotos));
  const removal = removePhoto(wizard, 'https://media/1.jpg');
  close();
  lookUp.fail();
  await removal;
  expect(document.querySelector('dialog')?.getAttribute('aria-label')).toBe('Photo not removed');
});

test('questions that this member isn’t asked are passed over once that is known', async () => {
  const matchmaker = hold(jest.mocked(getMatchmakerState) as jest.Mock);
  jest.mocked(getFreeTimeQuestion).mockResolvedValue(null);
  const wizard = await openAt('song');
  expect(currentStep(wizard)).toBe('song');
  matchmaker.fail();
  await tick();
  expect(currentStep(wizard)).toBe('review');
});

test('a finished profile goes out once, and not with a phone number in it', async () => {
  const wizard = await openAt('review', { ...PROFILE, bio: 'Call 0771234567' });
  launchProfile(wizard);
  expect([currentStep(wizard), completed]).toEqual(['bio', []]);
  answer(wizard, { bio: 'Call me' });
  await tick(500);
  void pressContinue(wizard);
  lastSave().accept();
  await tick(500);
  // Back where the member came from, not through ten answered steps.
  expect(currentStep(wizard)).toBe('review');
  saves = [];
  launchProfile(wizard);
  launchProfile(wizard);
  expect([completed, saves.length]).toMatchObject([[{ bio: 'Call me' }], 1]);
});

test('from a single missing answer, on leads to the review and back to the step before', async () => {
  const wizard = await openAt('dob', { ...PROFILE, dob: '' });
  answer(wizard, { birthday: { year: 1998, month: 2, day: 3 } });
  void pressContinue(wizard);
  lastSave().accept();
  await tick();
  expect(currentStep(wizard)).toBe('review');
  close();
  const other = await openAt('dob', { ...PROFILE, dob: '' });
  pressBack(other);
  expect(currentStep(other)).toBe('name');
});

test('a prompt that was taken out opens again with its words, and a double tap that saves it stays on the step', async () => {
  const wizard = await openAt('prompts', {
    ...PROFILE,
    prompts: [{ question: 'Sundays', answer: 'Slow & sweet' }],
  });
  removePrompt(wizard, 'Sundays');
  expect(wizard.state.getState().answers.prompts).toEqual([]);
  openPrompt(wizard, 'Sundays');
  expect(writtenPrompt(wizard.state.getState().writing)).toBe('Slow & sweet');
  savePrompt(wizard);
  void pressContinue(wizard);
  expect(saves).toEqual([]);
});

test('a phone number in a prompt is told of while it is written, and not saved', async () => {
  const wizard = await openAt('prompts');
  openPrompt(wizard, 'My totem is…');
  writePrompt(wizard, 'My totem is…', 'Call me: zero seven 7 1 2 3 4 5 6 7');
  savePrompt(wizard);
  expect([messageOf(wizard), wizard.state.getState().answers.prompts]).toEqual([
    expect.stringContaining("Phone numbers aren't allowed"),
    PROFILE.prompts,
  ]);
  writePrompt(wizard, 'My totem is…', 'Soko');
  savePrompt(wizard);
  expect([messageOf(wizard), wizard.state.getState().answers.prompts.length]).toEqual(['', 2]);
});

test('a refused location says so, and what the phone’s settings then allow is taken at the return', async () => {
  const wizard = await openAt('location', { ...PROFILE, locationPermission: 'unknown' });
  const refused = () => wizard.state.getState().locationRefused;
  for (const canAskAgain of [true, false]) {
    jest.mocked(requestLocationPermission).mockResolvedValueOnce({ status: 'denied', canAskAgain, wasAsked: true });
    await takeCurrentLocation(wizard);
    expect(refused()).toBe(canAskAgain ? 'this time' : 'for good');
  }
  jest.mocked(getLocationPermission).mockResolvedValue({ status: 'granted', canAskAgain: true });
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await tick();
  expect([refused(), wizard.state.getState().answers.locationPermission]).toEqual([null, 'granted']);
});

test('whoever goes on before the phone has found the place has still allowed it', async () => {
  jest.mocked(getLocationPermission).mockResolvedValue({ status: 'granted', canAskAgain: true });
  hold(jest.mocked(getCurrentPosition));
  const wizard = await openAt('location', { ...PROFILE, locationPermission: 'unknown' });
  void pressContinue(wizard);
  expect(lastSave().values).toMatchObject({ location: null, locationPermission: 'granted' });
});
