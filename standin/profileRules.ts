/*
 * Reads profile data from a request body and decides whether it may be kept. readProfile merges
 * the body into the current profile without changing it, and the other functions throw a Refusal
 * at the first rule that is broken. noteIdentityChanges also marks the new profile, so it must run
 * while the member still holds the old one, and its marks last only if the caller stores that new
 * profile.
 */
import { isJsonRecord, type JsonRecord } from '../src/services/jsonRecord';
import { normalizeStructuredLocation } from '../src/services/structuredLocation';
import { optionalNumber, optionalText, textList } from './fields';
import { Refusal } from './http';
import { ageOf, type Member, type Profile } from './members';
import { PROFILE_OPTIONS } from './profileOptions';
import { nameChangeAvailableAt } from './profileViews';
import { asStored } from './storedTexts';
import { timeNow } from './world';

/** What the service accepts in a profile, and the words with which it refuses the rest. */

const NO_PHONE_NUMBERS =
  "Phone numbers aren't allowed on profiles. You can share contact details after matching in chat.";
const NO_HANDLES =
  "Social media handles, links and email addresses aren't allowed on profiles. You can share them after matching in chat.";

/**
 * Expects text with its separators already removed. "+263 77 123 4567" arrives as 263771234567:
 * the prefix 263, a 7, a digit from 1 to 8 and seven more. The checks at both ends keep it from
 * matching inside a longer run of digits.
 */
const MOBILE_NUMBER = /(?:^|\D)(?:0|(?:00)?2630?)?7[1-8]\d{7}(?!\d)/;
const HANDLE = /(?:^|\s)@\w{3,}|https?:|www\.|\b[\w.]+@[\w-]+\.\w+|\b[\w-]+\.(?:com|co\.zw|org|me)\b/i;

export function refuseContactDetails(profile: Partial<Profile>): void {
  // Questions are checked too, because readPrompt accepts any text for them.
  const prompts = (profile.prompts ?? []).flatMap(({ question, answer }) => [question, answer]);
  const texts = [profile.name, profile.bio, profile.university, ...(profile.interests ?? []), ...prompts];
  for (const text of texts) {
    if (!text) continue;
    // Separators are dropped only for this test. The handle test needs the original spacing to see
    // where a word begins.
    if (MOBILE_NUMBER.test(text.replace(/[\s().+-]+/g, ''))) throw new Refusal(400, NO_PHONE_NUMBERS);
    if (HANDLE.test(text)) throw new Refusal(400, NO_HANDLES);
  }
}

/** Reads what the app sends for a profile; an absent field stays as it was. */
export function readProfile(given: JsonRecord, current: Profile): Profile {
  // The body goes through asStored before any field is read, which is why requireComplete compares
  // the intent with options treated the same way.
  const body = asStored(given);
  // An empty string counts as sent and clears the field; a value that isn't a string leaves it
  // alone.
  const text = (name: 'name' | 'dob' | 'gender' | 'intent' | 'bio') =>
    typeof body[name] === 'string' ? body[name].trim() : current[name];
  // Goes by presence, so an answer sent as null is not mistaken for one left out. ANSWERS is
  // declared further down, which works because it is read when the function is called, after the
  // module has loaded.
  const answer = (name: (typeof ANSWERS)[number]) => (name in body ? optionalText(body, name) : current[name]);
  const list = (name: 'interests' | 'ethnicity' | 'dating_preferences') =>
    name in body ? textList(body[name]) : current[name];
  // The spread comes first to carry over what the body can't set here, such as the status, the
  // hidden list and the notes on identity changes.
  return {
    ...current,
    name: text('name'),
    dob: text('dob'),
    gender: text('gender'),
    intent: text('intent'),
    bio: text('bio'),
    height_cm: optionalNumber(body, 'height_cm') ?? current.height_cm,
    location: normalizeStructuredLocation(body.location) ?? current.location,
    prompts: Array.isArray(body.prompts) ? body.prompts.filter(isJsonRecord).map(readPrompt) : current.prompts,
    interests: list('interests'),
    ethnicity: list('ethnicity'),
    dating_preferences: list('dating_preferences'),
    ...Object.fromEntries(ANSWERS.map((name) => [name, answer(name)])),
  };
}

/**
 * A missing part becomes an empty string, so the entry stays in the list; requireComplete doesn't
 * count it as answered.
 */
const readPrompt = (entry: JsonRecord) => ({
  question: optionalText(entry, 'question') ?? '',
  answer: optionalText(entry, 'answer') ?? '',
});

/** Answers that a member may leave open. */
const ANSWERS = [
  'university',
  'class_year',
  'relationship_type',
  'children',
  'family_plans',
  'religion',
  'drinking',
] as const satisfies readonly (keyof Profile)[];

/** Refuses an unfinished profile; the first thing that is missing is named. */
export function requireComplete(member: Member, profile: Profile): void {
  // The age comes from the new profile, not from the one the member still holds.
  const age = ageOf({ ...member, profile });
  const answered = profile.prompts.filter(({ answer }) => answer?.trim());
  const problems: [boolean, string][] = [
    [!member.recoverySetupCompleted, 'Recovery setup is required before you can finish your profile.'],
    [
      member.requiresProfileVerification && !member.profileVerificationPrechecked,
      'A selfie check is required before you can finish your profile.',
    ],
    [age === null, 'Please enter a valid date of birth.'],
    [(age ?? 0) < 18, 'You must be 18 or older to use Livoza.'],
    [!profile.name, 'First name is required.'],
    [!PROFILE_OPTIONS.gender.includes(profile.gender), 'Choose a valid gender option.'],
    [!asStored(PROFILE_OPTIONS.intent).includes(profile.intent), 'Choose a valid dating intent.'],
    [profile.dating_preferences.length === 0, 'Choose who you want to date.'],
    [
      profile.dating_preferences.some((one) => !PROFILE_OPTIONS.dating_preferences.includes(one)),
      'Choose valid dating preferences.',
    ],
    [!profile.children, 'Children preference is required.'],
    [!profile.family_plans, 'Family plans are required.'],
    [!profile.bio, 'Bio is required.'],
    [profile.interests.length < 3, 'Choose at least 3 interests.'],
    [answered.length === 0, 'Please answer at least 1 prompt.'],
    [profile.class_year !== null && !profile.university, 'School or institution is required when year / level is set.'],
  ];
  // The order of the list decides which message is shown. Without a valid birth date both age
  // rules fail, since null counts as 0, and the request for a valid date wins because it stands
  // first.
  const problem = problems.find(([isWrong]) => isWrong);
  if (problem) throw new Refusal(400, problem[1]);
}

/** The first name may change once a week, the gender and the birthday once in all. */
export function noteIdentityChanges(member: Member, next: Profile): void {
  const { profile } = member;
  // Until the profile is active, names, birthdays and genders can change freely and nothing is
  // counted.
  if (profile.status !== 'active') return;
  if (next.name !== profile.name) {
    if (nameChangeAvailableAt(member)) throw new Refusal(400, 'You can change your first name once every 7 days.');
    // Written on the new profile, so a refusal further down leaves no trace on the member.
    next.nameChangedAt = timeNow();
  }
  // Filling in a birthday that was empty is not a correction and doesn't use up the one allowed.
  // Gender works the same way.
  if (next.dob !== profile.dob && profile.dob) {
    if (profile.dobChanged) throw new Refusal(400, 'You can correct your birthday only once.');
    next.dobChanged = true;
  }
  if (next.gender !== profile.gender && profile.gender) {
    if (profile.genderChanged) throw new Refusal(400, 'You can change your gender only once.');
    next.genderChanged = true;
  }
}
