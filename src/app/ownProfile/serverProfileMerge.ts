import { mergeServerProfileVisibility, unsyncedHiddenProfileAnswers } from '../../answers/answerVisibility';
import { calculateResumeStep, PROFILE_REVIEW_STEP } from '../../answers/profileCompletion';
import { mergeRemoteDob, mergeRemoteHeightCm, resolveRestoredPrompts } from '../../answers/serverPrompts';
import { withoutWithdrawnPhotos } from '../../media/photoQueueDeletion';
import { getProfilePhotoQueueSnapshot } from '../../media/photoQueueNews';
import { isHostedProfilePhotoUrl, mergeProfilePhotoUrls } from '../../media/photoReferences';
import type { MyProfilePayload } from '../../services/api/profileReplies';
import { ANSWER_STEPS, PROFILE_ANSWERS } from '../../services/profileAnswers';
import type { ProfileAnswer, PromptAnswer, UserProfile } from '../../services/profileRecords';
import {
  hasNonEmptyProfileValue,
  isCompletedServerProfileStatus,
  mergeVerifiedFlags,
  normalizeRemotePhotoUrls,
  sanitizeStoredPhotoUrls,
} from './profileRules';
import { keepUnsent, markSent, markUnsent } from './unsentAnswers';

export const normalizePrompts = (prompts: readonly PromptAnswer[] | null | undefined): PromptAnswer[] =>
  (prompts ?? [])
    .map(({ question, answer }) => ({ question: question.trim(), answer: answer.trim() }))
    .filter(({ question, answer }) => question && answer);

const cleanTexts = (texts: readonly string[] | null | undefined): string[] =>
  (texts ?? []).map((text) => text.trim()).filter(Boolean);

/** The service's text or list when it says something, else the phone's own. */
const textOr = <Kept>(text: string | null | undefined, kept: Kept) => (hasNonEmptyProfileValue(text) ? text : kept);
const textsOr = <Kept>(texts: readonly string[] | null | undefined, kept: Kept) => {
  const clean = cleanTexts(texts);
  return clean.length > 0 ? clean : kept;
};

const hostedPhotos = (server: MyProfilePayload | null): string[] => normalizeRemotePhotoUrls(server?.photo_urls);

/** What has taken a photo's place at the service takes it in the member's own order, too. */
function withSuccessors(photos: readonly string[], hosted: readonly string[]): readonly string[] {
  const isGone = (photo: string) => isHostedProfilePhotoUrl(photo) && !hosted.includes(photo);
  const successors = hosted.filter((url) => !photos.includes(url));
  if (photos.filter(isGone).length !== successors.length) return photos;
  return photos.map((photo) => (isGone(photo) ? (successors.shift() ?? photo) : photo));
}

/** The service's photos in the service's order, unless the member has changed it since. Waiting ones keep their place. */
export function mergeHostedPhotos(hosted: readonly string[], { photos, unsent }: UserProfile): string[] {
  const shown = withoutWithdrawnPhotos(hosted);
  const merged = mergeProfilePhotoUrls(shown, withSuccessors(photos, shown), getProfilePhotoQueueSnapshot());
  if (unsent?.includes('photos')) return merged;
  const inOrder = hosted.filter((url) => merged.includes(url));
  photos.forEach((photo, place) => {
    if (!isHostedProfilePhotoUrl(photo)) inOrder.splice(place, 0, photo);
  });
  return inOrder;
}

export const mergePhotos = (server: MyProfilePayload | null, profile: UserProfile): string[] =>
  mergeHostedPhotos(hostedPhotos(server), profile);

/** The fields that are the service's to decide, as each of its answers about the own profile gives them. */
export const mergeServerFacts = (profile: UserProfile, server: MyProfilePayload): UserProfile => ({
  ...profile,
  ...mergeVerifiedFlags(profile, server),
  isVerified: server.is_verified ?? profile.isVerified,
  profileStatus: server.status ?? profile.profileStatus,
  authProvider: textOr(server.auth_provider, profile.authProvider)?.trim().toLowerCase() ?? null,
  genderChangeAvailable: server.gender_change_available ?? profile.genderChangeAvailable,
  dob: mergeRemoteDob(profile.dob, server.dob),
  dobChangeAvailable: server.dob_change_available === true,
});

function withoutServerProfile(local: UserProfile): UserProfile {
  const draft = { ...local, isVerified: false, profileStatus: 'draft' };
  // What the member finished on this phone is still to be sent; anything else was deleted by the service.
  return local.hasCompletedOnboarding ? draft : { ...draft, photos: mergePhotos(null, local) };
}

/** The service keeps no word of a location that was skipped, but the wizard asks for the relationship type after it. */
const hasSkippedLocation = (local: UserProfile, server: MyProfilePayload): boolean =>
  local.locationPermission === 'unknown' &&
  server.status !== 'active' &&
  hasNonEmptyProfileValue(server.relationship_type);

/** All but the birthday, which is one of the service's facts. */
function mergeAnswers(local: UserProfile, server: MyProfilePayload) {
  const prompts = resolveRestoredPrompts({
    remotePrompts: normalizePrompts(server.prompts),
    remoteHasPromptList: Array.isArray(server.prompts),
    localPrompts: local.prompts,
    // Until it has heard of the finished profile, the service may still hold its own prompt in place of the member's.
    hasCompletedOnboarding: local.hasCompletedOnboarding && !local.onboardingDraftActive,
  });
  const isFinished = server.status === 'active' && server.university !== undefined;
  return {
    name: textOr(server.name, local.name),
    bio: textOr(server.bio, local.bio),
    gender: textOr(server.gender, local.gender),
    // Of a finished profile these two may be empty: then another phone of the member has cleared them.
    university: textOr(server.university, isFinished ? undefined : local.university),
    classYear: textOr(server.class_year, isFinished ? undefined : local.classYear),
    intent: textOr(server.intent, local.intent),
    relationshipType: textOr(server.relationship_type, local.relationshipType),
    children: textOr(server.children, local.children),
    familyPlans: textOr(server.family_plans, local.familyPlans),
    religion: textOr(server.religion, local.religion),
    drinking: textOr(server.drinking, local.drinking),
    heightCm: mergeRemoteHeightCm(local.heightCm, server.height_cm),
    location: server.location ?? local.location,
    interests: textsOr(server.interests, local.interests),
    ethnicity: textsOr(server.ethnicity, local.ethnicity),
    datingPrefs: textsOr(server.dating_preferences, local.datingPrefs),
    photos: mergePhotos(server, local),
    prompts: prompts ?? local.prompts,
  } satisfies Record<Exclude<ProfileAnswer, 'dob'>, unknown>;
}

const mergeFields = (local: UserProfile, server: MyProfilePayload): UserProfile => ({
  ...mergeServerFacts(local, server),
  ...mergeAnswers(local, server),
  // Null takes the phone's value away; a missing or blank one leaves it.
  ...(server.auth_provider === null && { authProvider: null }),
  nameChangeAvailableAt:
    server.name_change_available_at === null
      ? null
      : textOr(server.name_change_available_at, local.nameChangeAvailableAt),
  ...(hasSkippedLocation(local, server) && { locationPermission: 'denied' as const }),
  onboardingDraftActive: server.onboarding_draft_active === true,
});

const hasContent = (server: MyProfilePayload): boolean =>
  [
    server.gender,
    server.intent,
    server.bio,
    server.relationship_type,
    server.children,
    server.family_plans,
    server.religion,
    server.drinking,
    server.university,
    server.class_year,
  ].some(hasNonEmptyProfileValue) ||
  typeof server.height_cm === 'number' ||
  Boolean(server.location) ||
  [
    cleanTexts(server.interests),
    cleanTexts(server.ethnicity),
    cleanTexts(server.dating_preferences),
    hostedPhotos(server),
    normalizePrompts(server.prompts),
  ].some((list) => list.length > 0);

/** The service keeps nothing of a profile. */
const isBlank = (server: MyProfilePayload): boolean =>
  !server.onboarding_draft_active &&
  (server.has_profile === false || (server.has_profile === true && server.status === 'draft' && !hasContent(server)));

type Completion = Pick<UserProfile, 'hasCompletedOnboarding' | 'onboardingStep'>;

function resolveCompletion(merged: UserProfile, server: MyProfilePayload): Completion {
  const { hasCompletedOnboarding, onboardingStep } = merged;
  const { status, onboarding_draft_active: isDraftOpen } = server;
  if (isBlank(server)) return { hasCompletedOnboarding: false, onboardingStep };
  const isDone =
    !isDraftOpen &&
    (isCompletedServerProfileStatus(status) ||
      (status !== 'draft' && calculateResumeStep(merged) === PROFILE_REVIEW_STEP));
  return isDone
    ? { hasCompletedOnboarding: true, onboardingStep: undefined }
    : { hasCompletedOnboarding, onboardingStep };
}

/** What stands in the wizard's open step was typed or chosen, but never confirmed. */
const unconfirmedAnswers = ({ onboardingStep }: UserProfile): ProfileAnswer[] =>
  PROFILE_ANSWERS.filter((answer) => ANSWER_STEPS[answer] === onboardingStep);

/** Lays the service's own profile over the phone's, but for answers that it has yet to hear; null when it has none. */
export function mergeServerProfile(profile: UserProfile, server: MyProfilePayload | null): UserProfile {
  const local = { ...profile, photos: sanitizeStoredPhotoUrls(profile.photos) };
  const isStillToSend = local.hasCompletedOnboarding && local.onboardingDraftActive;
  if (!server || (isStillToSend && isBlank(server))) return withoutServerProfile(local);
  const served = mergeServerProfileVisibility(mergeFields(local, server), server);
  const completion = resolveCompletion(keepUnsent(local, served), server);
  const isFinishedElsewhere = completion.hasCompletedOnboarding && !local.hasCompletedOnboarding;
  // Half a sentence must not take the place of what others already read.
  const givenUp = isFinishedElsewhere ? unconfirmedAnswers(local) : [];
  const merged = keepUnsent(markSent(local, givenUp), markSent(served, givenUp));
  // What the member hid before the service kept such flags would be shown until it is told.
  const unheard = server.has_profile === false ? [] : unsyncedHiddenProfileAnswers(local, server);
  return markUnsent({ ...merged, ...completion }, unheard);
}
