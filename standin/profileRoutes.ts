/*
 * Serves the calls that read and change profiles. Changes are first built as a new profile next to
 * the stored one, checked by the rules, and assigned to the member only when no rule has thrown. A
 * full save makes the profile active, whereas a draft may be incomplete and never replaces an
 * active one. Smaller calls change a single part, such as gender, visibility or location.
 */
import { PROFILE_VISIBILITY_FLAGS, profileVisibilityApiFlag } from '../src/answers/answerVisibility';
import { isJsonRecord, type JsonRecord } from '../src/services/jsonRecord';
import { normalizeStructuredLocation } from '../src/services/structuredLocation';
import { idOf, numberField, optionalText, textField, textList } from './fields';
import { memberRoute, openRoute, Refusal, type Route } from './http';
import { accountKeyOf, canInteract, type Member } from './members';
import { stealthState } from './privacyRoutes';
import { PROFILE_OPTIONS } from './profileOptions';
import { noteIdentityChanges, readProfile, refuseContactDetails, requireComplete } from './profileRules';
import { ownProfile, pictureUrl, publicProfile, repairOf, VISIBILITY_FLAGS, visibilityOf } from './profileViews';
import { isBlocked } from './relations';
import { asStored } from './storedTexts';
import { memberWithId, type World } from './world';

/**
 * Gathers what the app needs to know about an account in one answer. A member with no profile yet
 * is reported as 'draft', and a password can be set only when there is none and an email is known.
 */
export const statusBundle = (member: Member) => ({
  profile: {
    status: member.profile.status === 'none' ? 'draft' : member.profile.status,
    can_interact: canInteract(member),
    ...repairOf(member),
  },
  auth: {
    account_key: accountKeyOf(member),
    username: member.username,
    auth_method: member.authMethod,
    email: member.email,
    provider: member.authMethod === 'social' ? 'google' : member.authMethod,
    email_verified: member.emailVerified,
    phone_verified: false,
    account_verified: member.accountVerified,
    requires_profile_verification: member.requiresProfileVerification,
    profile_verification_prechecked: member.profileVerificationPrechecked,
    username_recovery_setup_completed: member.recoverySetupCompleted,
    has_password: member.password !== null,
    can_set_password: member.password === null && member.email !== null,
  },
  verification_status: member.verification,
  stealth: stealthState(member),
  discovery_preferences_reset_at: null,
  features: { referral_program: true },
});

/**
 * The checks run before the assignment, so a refused save leaves the member untouched.
 * noteIdentityChanges needs the old profile still in place to compare with, and it writes its
 * notes on next, so it can't move below the assignment.
 */
function saveProfile(world: World, member: Member, body: JsonRecord) {
  const next = readProfile(body, member.profile);
  requireComplete(member, next);
  refuseContactDetails(next);
  noteIdentityChanges(member, next);
  member.profile = { ...next, status: 'active' };
  // Photos come and go through their own calls; a save only puts them in order.
  const order = textList(body.photo_urls);
  // Photos that the app didn't list share the last place. With b, a sent and a, b, c stored, the
  // places are 1, 0 and 2, which gives b, a, c.
  const place = (picture: string) => {
    // The app sends addresses while the member holds pictures, so each picture is turned into its
    // address before the search.
    const index = order.indexOf(pictureUrl(world, picture));
    return index < 0 ? order.length : index;
  };
  // Array sorting is stable, so unlisted photos keep their order among themselves, and an empty
  // list changes nothing.
  member.photos.sort((one, other) => place(one.picture) - place(other.picture));
  return { ...ownProfile(world, member) };
}

/** The wizard names its answers as the app does. */
const DRAFT_NAMES: Readonly<Record<string, string>> = {
  heightCm: 'height_cm',
  classYear: 'class_year',
  relationshipType: 'relationship_type',
  familyPlans: 'family_plans',
  datingPrefs: 'dating_preferences',
  ...Object.fromEntries(PROFILE_VISIBILITY_FLAGS.map((flag) => [flag, profileVisibilityApiFlag(flag)])),
};

/**
 * The flags say what is shown, while the member stores what is hidden, hence the negation. A flag
 * that is missing or not a boolean keeps its present state.
 */
const hiddenAfter = (member: Member, body: JsonRecord): string[] =>
  VISIBILITY_FLAGS.filter((flag) =>
    typeof body[flag] === 'boolean' ? !body[flag] : member.profile.hidden.includes(flag),
  );

/**
 * Unlike saveProfile, this neither demands completeness nor counts identity changes, since a draft
 * is still being filled in.
 */
function saveDraft(member: Member, values: JsonRecord) {
  // heightCm becomes height_cm, while a name without an entry, such as bio, passes through
  // unchanged.
  const body = Object.fromEntries(Object.entries(values).map(([name, value]) => [DRAFT_NAMES[name] ?? name, value]));
  // readProfile carries the old hidden list over, so the new one has to come after the spread.
  const next = { ...readProfile(body, member.profile), hidden: hiddenAfter(member, body) };
  refuseContactDetails(next);
  // A late draft must not reopen a profile that was finished meanwhile.
  if (member.profile.status !== 'active') member.profile = { ...next, status: 'draft' };
  // Answers 'active' when the draft was not stored.
  return { status: member.profile.status };
}

export const profileRoutes: readonly Route[] = [
  openRoute('GET', '/profiles/options', () => PROFILE_OPTIONS),
  memberRoute('GET', '/profiles/me', ({ world, member }) => {
    // The status bundle calls this same state 'draft'; here it counts as not found.
    if (member.profile.status === 'none') throw new Refusal(404, 'Profile not found');
    return { ...ownProfile(world, member) };
  }),
  memberRoute('PUT', '/profiles/me', ({ world, member, body }) => saveProfile(world, member, body)),
  memberRoute('GET', '/profiles/me/status-bundle', ({ member }) => statusBundle(member)),
  memberRoute('PUT', '/profiles/me/dating-preferences', ({ member, body }) => {
    const wanted = textList(body.dating_preferences);
    if (wanted.length === 0) throw new Refusal(400, 'Choose who you want to date.');
    // One unknown choice refuses the whole list, and the stored one stays.
    if (wanted.some((one) => !PROFILE_OPTIONS.dating_preferences.includes(one))) {
      throw new Refusal(400, 'Choose valid dating preferences.');
    }
    member.profile.dating_preferences = wanted;
    return { dating_preferences: wanted };
  }),
  memberRoute('PATCH', '/profiles/me/gender', ({ member, body }) => {
    const gender = textField(body, 'gender');
    if (!PROFILE_OPTIONS.gender.includes(gender)) throw new Refusal(400, 'Choose a valid gender option.');
    // A copy, so that the old gender is still there for noteIdentityChanges to compare with.
    const next = { ...member.profile, gender };
    noteIdentityChanges(member, next);
    member.profile = next;
    // Stays true after changes made before the profile is active, because those aren't counted.
    return { gender, gender_change_available: !next.genderChanged };
  }),
  memberRoute('PATCH', '/profiles/me/visibility', ({ member, body }) => {
    member.profile.hidden = hiddenAfter(member, body);
    return visibilityOf(member);
  }),
  memberRoute('PATCH', '/profiles/me/onboarding-draft', ({ member, body }) => {
    // The step is read but not kept.
    numberField(body, 'step');
    // Without usable values the draft is saved with the answers already stored.
    return saveDraft(member, isJsonRecord(body.values) ? body.values : {});
  }),
  memberRoute('POST', '/profiles/me/location', ({ member, body }) => {
    // A city or state that is left out keeps its stored value, while the country falls back to a
    // fixed one.
    const location = normalizeStructuredLocation({
      lat: numberField(body, 'latitude'),
      lng: numberField(body, 'longitude'),
      city: optionalText(body, 'city') ?? member.profile.location?.city,
      state: optionalText(body, 'state') ?? member.profile.location?.state,
      country: optionalText(body, 'country') ?? 'Zimbabwe',
    });
    member.profile.location = asStored(location);
    return { location };
  }),
  memberRoute('GET', '/profiles/:id', ({ world, member, params }) => {
    const other = memberWithId(world, idOf(params.id));
    // An unknown, unfinished or blocked profile gives the same answer, so the caller can't tell
    // which it was. The first test also covers a missing member, which makes other.id readable in
    // the second.
    if (other?.profile.status !== 'active' || isBlocked(world, member.id, other.id)) {
      throw new Refusal(404, 'Profile not found');
    }
    return { ...publicProfile(world, other, member) };
  }),
];
