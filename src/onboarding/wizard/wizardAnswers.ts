import type { ProfileAnswerVisibility, ProfileVisibilityFlag } from '../../answers/answerVisibility';
import { PROFILE_ANSWER_VISIBILITY, PROFILE_VISIBILITY_FLAGS } from '../../answers/answerVisibility';
import { type BirthdayValue, serializeBirthday } from '../../answers/birthdayRules';
import { parseHeightCmInput } from '../../answers/heightRules';
import { toDraftPhotos } from '../../answers/photoList';
import { withoutServerDefaultPrompts } from '../../answers/serverPrompts';
import { normalizeStoredProfilePhotoUrls, type ProfilePhotoQueueItem } from '../../media/photoReferences';
import type { OnboardingStepDraft } from '../../services/onboardingDraftValues';
import { ANSWER_STEPS, PROFILE_ANSWERS } from '../../services/profileAnswers';
import type { OnboardingDraftValues, ProfileAnswer, PromptAnswer, UserProfile } from '../../services/profileRecords';
import type { StructuredLocation } from '../../services/structuredLocation';
import { stepAt, stepNumber, type WizardStep } from './wizardSteps';

/** What the member has answered, as the steps show it. */
export interface WizardAnswers extends ProfileAnswerVisibility {
  name: string;
  phone: string;
  birthday: BirthdayValue | null;
  gender: string;
  datingPrefs: string[];
  location: StructuredLocation | null;
  locationPermission: UserProfile['locationPermission'];
  relationshipType: string;
  /** At most one. */
  ethnicity: string[];
  children: string;
  familyPlans: string;
  religion: string;
  drinking: string;
  intent: string;
  bio: string;
  interests: string[];
  photos: string[];
  height: string;
  heightUnit: UserProfile['heightUnit'];
  university: string;
  classYear: string;
  prompts: PromptAnswer[];
}

/** "Other" is what the list calls a school that it lacks. */
export const NOT_LISTED = 'Other';

export const hasSchool = ({ university }: Pick<WizardAnswers, 'university'>): boolean =>
  !['', NOT_LISTED].includes(university.trim());

/** Reads even a birthday that nobody can have: the step then says so. */
function parseBirthday(text: string | undefined): BirthdayValue | null {
  const parts = (text ?? '').split('-').map((part) => Number.parseInt(part, 10));
  const [year, month, day] = parts;
  if (parts.length !== 3 || !year || !month || !day) return null;
  return { year, month, day };
}

export function seedAnswers(profile: Partial<UserProfile> | null): WizardAnswers {
  const stored = profile ?? {};
  // An area that was chosen by hand in an earlier version: the member is asked again.
  const isByHand = stored.locationPermission === 'manual';
  return {
    ...Object.fromEntries(PROFILE_VISIBILITY_FLAGS.map((flag) => [flag, stored[flag]])),
    name: stored.name ?? '',
    phone: stored.phone ?? '',
    birthday: parseBirthday(stored.dob),
    gender: stored.gender ?? '',
    datingPrefs: stored.datingPrefs ?? [],
    location: isByHand ? null : (stored.location ?? null),
    locationPermission: isByHand ? 'unknown' : (stored.locationPermission ?? 'unknown'),
    relationshipType: stored.relationshipType ?? '',
    ethnicity: stored.ethnicity ?? [],
    children: stored.children ?? '',
    familyPlans: stored.familyPlans ?? '',
    religion: stored.religion ?? '',
    drinking: stored.drinking ?? '',
    intent: stored.intent ?? '',
    bio: stored.bio ?? '',
    interests: stored.interests ?? [],
    photos: normalizeStoredProfilePhotoUrls(stored.photos),
    height: typeof stored.heightCm === 'number' ? String(stored.heightCm) : '',
    heightUnit: stored.heightUnit ?? 'ft',
    university: stored.university ?? '',
    classYear: stored.classYear ?? '',
    prompts: withoutServerDefaultPrompts(stored.prompts),
  };
}

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

/** Photos have their own way in, past the upload queue. */
const FOLLOWED = (Object.keys(seedAnswers(null)) as (keyof WizardAnswers)[]).filter((field) => field !== 'photos');

/**
 * What changed in the profile from elsewhere, such as on another phone: where it differs from what the wizard's own last
 * report made of it, and the member has not changed the answer since.
 */
export function newsOf(
  profile: WizardAnswers,
  { answers, reported, expected }: Record<'answers' | 'reported' | 'expected', WizardAnswers>,
): Partial<WizardAnswers> {
  const news = FOLLOWED.filter(
    (field) => !isSame(profile[field], expected[field]) && isSame(answers[field], reported[field]),
  );
  return Object.fromEntries(news.map((field) => [field, profile[field]]));
}

export type TouchedFlags = readonly ProfileVisibilityFlag[];

/** Lacks no answer but a height that is none. */
type WholeDraft = OnboardingDraftValues & Record<Exclude<ProfileAnswer, 'heightCm'>, unknown>;

/**
 * The whole draft. An undefined field takes away what was stored under it. The flags that the member touched come along
 * each time: one that was lost on its way would show what the member hid.
 */
export function toDraft(
  answers: WizardAnswers,
  { queue, touched }: { queue: readonly ProfilePhotoQueueItem[]; touched: TouchedFlags },
): WholeDraft {
  const { phone, birthday, height, photos, university, classYear, ...same } = answers;
  const heightCm = parseHeightCmInput(height);
  for (const flag of PROFILE_VISIBILITY_FLAGS) if (!touched.includes(flag)) delete same[flag];
  return {
    ...same,
    phone: phone.trim() || undefined,
    dob: birthday ? serializeBirthday(birthday) : undefined,
    ...(heightCm !== null && { heightCm }),
    university,
    classYear: university.trim() && classYear ? classYear : undefined,
    photos: toDraftPhotos(photos, queue),
    hasCompletedOnboarding: false,
  };
}

type DraftField = keyof OnboardingDraftValues;

/** What a step asks beside the answers and whether to show them. */
const ASKED_BESIDE: Partial<Record<WizardStep, readonly DraftField[]>> = {
  name: ['phone'],
  location: ['locationPermission'],
  height: ['heightUnit'],
  school: ['showUniversity'],
};

function fieldsOf(step: WizardStep): DraftField[] {
  const answers = PROFILE_ANSWERS.filter((answer) => ANSWER_STEPS[answer] === stepNumber(step));
  const flags = PROFILE_ANSWER_VISIBILITY.filter(({ field }) => answers.includes(field)).map(({ flag }) => flag);
  return [...answers, ...flags, ...(ASKED_BESIDE[step] ?? [])];
}

/** A question that is still open: absent in the profile, and empty in the wizard. */
export const isBlank = (value: unknown): boolean =>
  value == null || value === '' || (Array.isArray(value) && value.length === 0);

/**
 * What a step tells beside the answers that were changed: Continue confirms what stands there, but a blank that nobody
 * touched says nothing. Back tells nothing of its own.
 */
export function confirmedFields({ step, trigger, values }: OnboardingStepDraft): DraftField[] {
  if (trigger === 'photo') return ['photos'];
  if (trigger === 'back') return [];
  return fieldsOf(stepAt(step)).filter((field) => trigger === 'skip' || !isBlank(values[field]));
}

/** What a step asks for, and the review all that was asked: a refusal of it stands until this changes. */
export function stepAnswers(step: WizardStep, draft: OnboardingDraftValues): string {
  // Photos change by themselves when their upload ends.
  if (step === 'review') return JSON.stringify({ ...draft, photos: undefined });
  return JSON.stringify(fieldsOf(step).map((field) => draft[field]));
}
