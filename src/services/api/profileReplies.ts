import type { PromptAnswer } from '../profileRecords';
import {
  anything,
  flag,
  listOf,
  listOrEmpty,
  number,
  numberOrNull,
  or,
  type Read,
  type Reader,
  recordOf,
  text,
  textOrNull,
  written,
  writtenText,
} from '../requests/replyShapes';
import { normalizeStructuredLocation } from '../structuredLocation';

export const promptAnswer: Reader<PromptAnswer> = recordOf({ question: or(text, ''), answer: or(text, '') });

/** A photo's facts beside its address; the service may leave out any of them. */
export interface ServerPhotoAsset {
  url?: string | null;
  focus_x?: number | null;
  focus_y?: number | null;
  width?: number | null;
  height?: number | null;
  variants?: { feed?: string; full?: string; thumb?: string } | null;
}

const photoAsset: Reader<ServerPhotoAsset> = recordOf(
  {},
  {
    url: text,
    focus_x: number,
    focus_y: number,
    width: number,
    height: number,
    variants: recordOf({}, { feed: text, full: text, thumb: text }),
  },
);

/** The list stands beside that of the photos, so a bad entry keeps its place. */
export const photoAssets = listOf(or(photoAsset, {}));

const textsOrNull = or(listOf(text), null);

const visibility = {
  show_university: flag,
  show_relationship_type: flag,
  show_ethnicity: flag,
  show_children: flag,
  show_family_plans: flag,
  show_religion: flag,
  show_drinking: flag,
};

export const visibilityFlags = recordOf({}, visibility);

export type ProfileVisibilityFlags = Read<typeof visibilityFlags>;

const writtenOrNull = or(written, null);
const writtenPrompt: Reader<PromptAnswer> = recordOf({ question: writtenText, answer: writtenText });

/**
 * The member's own profile. Any field may be missing. Its texts are edited and sent back: from here on, they are as the
 * member wrote them.
 */
export const myProfile = recordOf(
  {},
  {
    user_id: number,
    has_profile: flag,
    status: textOrNull,
    onboarding_draft_active: flag,
    email: textOrNull,
    username: textOrNull,
    account_key: textOrNull,
    auth_method: textOrNull,
    auth_provider: textOrNull,
    requires_email_verification: flag,
    requires_profile_verification: flag,
    profile_verification_prechecked: flag,
    username_recovery_setup_completed: flag,
    email_verified: flag,
    phone_verified: flag,
    account_verified: flag,
    is_verified: flag,
    identity_repair_required: flag,
    identity_repair_fields: listOf(text),
    name_change_available_at: textOrNull,
    gender_change_available: flag,
    dob_change_available: flag,
    name: writtenOrNull,
    dob: textOrNull,
    gender: writtenOrNull,
    height_cm: numberOrNull,
    location: normalizeStructuredLocation,
    university: writtenOrNull,
    class_year: writtenOrNull,
    intent: writtenOrNull,
    bio: writtenOrNull,
    interests: or(listOf(written), null),
    photo_urls: textsOrNull,
    photo_assets: or(photoAssets, null),
    prompts: or(listOf(writtenPrompt), null),
    relationship_type: writtenOrNull,
    ethnicity: or(listOf(written), null),
    children: writtenOrNull,
    family_plans: writtenOrNull,
    religion: writtenOrNull,
    drinking: writtenOrNull,
    dating_preferences: or(listOf(written), null),
    ...visibility,
  },
);

export type MyProfilePayload = Read<typeof myProfile>;

/** Another member's profile. Texts may hold HTML entities. */
export const publicProfile = recordOf(
  {
    photo_urls: listOrEmpty(text),
    is_verified: or(flag, false),
  },
  {
    name: text,
    age: number,
    dob: text,
    gender: text,
    height_cm: number,
    location: normalizeStructuredLocation,
    university: text,
    show_university: flag,
    intent: text,
    bio: text,
    interests: listOf(text),
    photo_assets: photoAssets,
    prompts: listOf(promptAnswer),
    relationship_type: text,
    ethnicity: listOf(text),
    children: text,
    family_plans: text,
    religion: text,
    drinking: text,
    song: anything,
  },
);

export type PublicProfilePayload = Read<typeof publicProfile>;
