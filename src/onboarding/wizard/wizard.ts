import { createStore, type StoreApi } from 'zustand/vanilla';
import { PROFILE_VISIBILITY_FLAGS, type ProfileVisibilityFlag } from '../../answers/answerVisibility';
import { withServerPhotos } from '../../answers/photoList';
import { getProfileCompletionState } from '../../answers/profileCompletion';
import type { OnboardingStepNotice } from '../../answers/text/profileTextPolicy';
import { isHostedProfilePhotoUrl, type ProfilePhotoQueueItem } from '../../media/photoReferences';
import type { OnboardingSaveTrigger, OnboardingStepDraft } from '../../services/onboardingDraftValues';
import type { OnboardingDraftValues, UserProfile } from '../../services/profileRecords';
import type { FreeTimeQuestion } from './freeTimes';
import type { ProfileLaunchPhase } from './launchRules';
import { newsOf, seedAnswers, stepAnswers, type TouchedFlags, toDraft, type WizardAnswers } from './wizardAnswers';
import { stepAt, stepNumber, type WizardStep } from './wizardSteps';

const REPORT_AFTER_MS = 300;

/** What the app does with the answers. */
export interface WizardShell {
  onDraftChange: (values: OnboardingDraftValues, step: number) => unknown;
  onStepChange: (step: number) => unknown;
  /** Rejects only with a refusal of what the member wrote. */
  onStepDraftSave: (draft: OnboardingStepDraft) => Promise<void>;
  onNotificationPermissionGranted: () => unknown;
  onComplete: (values: OnboardingDraftValues) => unknown;
}

/** Stands on its step until the answers there change. */
interface StandingNotice extends OnboardingStepNotice {
  about: string;
}

/** Answers that are no part of the profile yet. They outlive a closed app all the same. */
export interface PromptWriting {
  /** The prompt that is being answered. */
  question: string | null;
  /** What was written so far, by question. */
  texts: Record<string, string>;
}

/** How the school is being told: not at all for now, from the list, or in the member's own words. */
export type SchoolWay = 'none' | 'select' | 'other';

export interface WizardState {
  step: number;
  answers: WizardAnswers;
  /** Flags that the member has set in this wizard. */
  touched: TouchedFlags;
  /** What came of the last press on this step. */
  error: string;
  notice: StandingNotice | null;
  /** Continue waits for the service, long enough to be seen. */
  isWaiting: boolean;
  /** The member came to mend one answer of a finished profile, and goes straight back to the review. */
  mending: 'at opening' | 'from review' | null;

  queue: readonly ProfilePhotoQueueItem[];
  isLocating: boolean;
  /** How the member refused to tell the place; "for good": only the phone's settings can allow it now. */
  locationRefused: 'this time' | 'for good' | null;
  notificationsOn: boolean;
  song: 'loading' | 'offered' | 'missing';
  matchmaker: 'loading' | 'ask' | 'skip';
  /** The last answer given, which the service may hear later. */
  matchmakerChoice: boolean | null;
  freeTimes: FreeTimeQuestion | 'loading' | null;
  /** Keys of the chosen times, in the order in which they were chosen. */
  chosenTimes: readonly string[];

  writing: PromptWriting;
  schoolWay: SchoolWay;

  launch: ProfileLaunchPhase;
  isLaunchStalled: boolean;
}

/** One run of the wizard, from its opening to the app or the way out. */
export interface Wizard {
  readonly state: StoreApi<WizardState>;
  readonly memory: {
    isOpen: boolean;
    /** Raised by every Continue and every move: what an older one waited for no longer moves the member. */
    press: number;
    isContinuing: boolean;
    /** The free times that went out last: a late refusal of others no longer matters. */
    sentTimes?: readonly string[];
    reportTimer: ReturnType<typeof setTimeout> | undefined;
    readonly photos: {
      /** Taken out by the member: an answer that was asked for before that must not bring them back. */
      removed: Set<string>;
      /** Files whose hosted photo is being loaded, so that it takes their place without a flash. */
      swapping: Set<string>;
      /** The file that a hosted photo was: its tile stays the same one. */
      origins: Map<string, string>;
    };
    /** The answers of the last report, and what the profile then became. */
    reported: WizardAnswers;
    expected: WizardAnswers;
  };
  readonly shell: WizardShell;
}

interface WizardStart {
  profile: Partial<UserProfile> | null;
  step: number;
  queue: readonly ProfilePhotoQueueItem[];
  shell: WizardShell;
}

/** Everything else is answered, also what comes after this step. */
function isOneToMend({ profile, step, queue }: Omit<WizardStart, 'shell'>): boolean {
  const { missingItems } = getProfileCompletionState(profile, queue);
  return step < stepNumber('prompts') && missingItems.length === 1 && missingItems[0]?.key === stepAt(step);
}

export function createWizard({ profile, step, queue, shell }: WizardStart): Wizard {
  const answers = seedAnswers(profile);
  return {
    state: createStore<WizardState>(() => ({
      step,
      answers,
      touched: [],
      error: '',
      notice: null,
      isWaiting: false,
      mending: isOneToMend({ profile, step, queue }) ? 'at opening' : null,
      queue,
      isLocating: false,
      locationRefused: null,
      notificationsOn: false,
      song: 'loading',
      matchmaker: 'loading',
      matchmakerChoice: null,
      freeTimes: 'loading',
      chosenTimes: [],
      writing: { question: null, texts: {} },
      schoolWay: 'none',
      launch: 'idle',
      isLaunchStalled: false,
    })),
    memory: {
      isOpen: false,
      press: 0,
      isContinuing: false,
      reportTimer: undefined,
      photos: { removed: new Set(), swapping: new Set(), origins: new Map() },
      reported: answers,
      expected: answers,
    },
    shell,
  };
}

export const currentStep = ({ state }: Wizard): WizardStep => stepAt(state.getState().step);

export const wholeDraft = ({ state }: Wizard): OnboardingDraftValues =>
  toDraft(state.getState().answers, state.getState());

export const isLaunching = ({ launch }: Pick<WizardState, 'launch'>): boolean =>
  launch === 'waiting_for_photos' || launch === 'submitting';

/** The answers are on the phone before anybody else hears of them. */
function report(wizard: Wizard, values: OnboardingDraftValues, step: number): void {
  const { state, memory } = wizard;
  clearTimeout(memory.reportTimer);
  memory.reportTimer = undefined;
  const { answers } = state.getState();
  memory.reported = answers;
  // An answer that the draft can't hold yet, such as half a height, leaves the profile's own.
  const known = {
    ...toDraft(memory.expected, { queue: [], touched: PROFILE_VISIBILITY_FLAGS }),
    ...values,
  } as Partial<UserProfile>;
  memory.expected = seedAnswers(known);
  void Promise.resolve(wizard.shell.onDraftChange(values, step)).catch(() => {});
}

export function reportNow(wizard: Wizard): void {
  if (wizard.memory.reportTimer !== undefined) report(wizard, wholeDraft(wizard), wizard.state.getState().step);
}

function reportSoon(wizard: Wizard): void {
  clearTimeout(wizard.memory.reportTimer);
  wizard.memory.reportTimer = setTimeout(() => reportNow(wizard), REPORT_AFTER_MS);
}

/** The photos, with what another phone added or took out. This one's own changes may be newer than the profile. */
function photosAfter({ state, memory }: Wizard, stored: readonly string[]): string[] {
  const { expected, photos } = memory;
  const { answers, queue } = state.getState();
  if (stored.join() === expected.photos.join()) return answers.photos;
  return withServerPhotos(answers.photos, stored.filter(isHostedProfilePhotoUrl), { queue, removed: photos.removed });
}

/** The profile changed: by this wizard's own reports, or by what another phone told the service. */
export function takeProfile(wizard: Wizard, profile: Partial<UserProfile> | null): void {
  const { state, memory } = wizard;
  const now = seedAnswers(profile);
  const { answers } = state.getState();
  const news = newsOf(now, { answers, reported: memory.reported, expected: memory.expected });
  const photos = photosAfter(wizard, now.photos);
  if (photos.join() !== answers.photos.join()) news.photos = photos;
  memory.expected = now;
  memory.reported = { ...memory.reported, ...news };
  if (Object.keys(news).length > 0) state.setState({ answers: { ...answers, ...news } });
}

export function showNotice(wizard: Wizard, { step, message }: OnboardingStepNotice): void {
  const about = stepAnswers(stepAt(step), wholeDraft(wizard));
  wizard.state.setState({ notice: { step, message, about } });
}

/** The member gives or changes answers. */
export function answer(wizard: Wizard, change: Partial<WizardAnswers>): void {
  const { answers, notice } = wizard.state.getState();
  wizard.state.setState({ answers: { ...answers, ...change }, error: '' });
  if (notice && stepAnswers(stepAt(notice.step), wholeDraft(wizard)) !== notice.about) {
    wizard.state.setState({ notice: null });
  }
  reportSoon(wizard);
}

export function toggleVisibility(wizard: Wizard, flag: ProfileVisibilityFlag): void {
  const { answers, touched } = wizard.state.getState();
  wizard.state.setState({ touched: [...new Set([...touched, flag])] });
  answer(wizard, { [flag]: answers[flag] === false });
}

/** Stores the answers, then lets the service have them. What it refuses is for the caller to show. */
export function saveStep(
  wizard: Wizard,
  step: WizardStep,
  trigger: OnboardingSaveTrigger,
  part: OnboardingDraftValues = {},
): Promise<void> {
  const draft = wholeDraft(wizard);
  // The step is left with a text that is no height.
  const height = step === 'height' && draft.heightCm === undefined ? { heightCm: null } : {};
  const values = { ...draft, ...height, ...part };
  const place = stepNumber(step);
  report(wizard, values, place);
  return wizard.shell.onStepDraftSave({ step: place, values, trigger });
}

/** Saves a step without waiting for the end: a refusal is found again by the checks of the launch. */
export const saveStepBehind = (...save: Parameters<typeof saveStep>): void => void saveStep(...save).catch(() => {});
