import type { StructuredLocation } from './structuredLocation';

export interface PromptAnswer {
  question: string;
  answer: string;
}

/** A photo's facts beside its address; the service may leave out any of them. */
export interface ServerPhotoAsset {
  url?: string | null;
  focus_x?: number | null;
  focus_y?: number | null;
  width?: number | null;
  height?: number | null;
  variants?: { feed?: string; full?: string; thumb?: string } | null;
}

/** A profile photo ready to be drawn. */
export interface PhotoAsset {
  url: string;
  /** The point of interest, as fractions of width and height. */
  focusX: number | null;
  focusY: number | null;
  width: number | null;
  height: number | null;
  variants: { feed: string; full: string; thumb: string };
}

/** The member's own profile as the service sends it. Any field may be missing. */
export interface MyProfilePayload {
  user_id?: number;
  has_profile?: boolean;
  status?: string | null;
  onboarding_draft_active?: boolean;
  email?: string | null;
  username?: string | null;
  account_key?: string | null;
  auth_method?: string | null;
  auth_provider?: string | null;
  requires_email_verification?: boolean;
  requires_profile_verification?: boolean;
  profile_verification_prechecked?: boolean;
  username_recovery_setup_completed?: boolean;
  email_verified?: boolean;
  phone_verified?: boolean;
  account_verified?: boolean;
  is_verified?: boolean;
  identity_repair_required?: boolean;
  identity_repair_fields?: string[];
  name_change_available_at?: string | null;
  gender_change_available?: boolean;
  dob_change_available?: boolean;
  name?: string | null;
  dob?: string | null;
  gender?: string | null;
  height_cm?: number | null;
  location?: StructuredLocation | null;
  university?: string | null;
  class_year?: string | null;
  intent?: string | null;
  bio?: string | null;
  interests?: string[] | null;
  photo_urls?: string[] | null;
  photo_assets?: ServerPhotoAsset[] | null;
  prompts?: PromptAnswer[] | null;
  relationship_type?: string | null;
  ethnicity?: string[] | null;
  children?: string | null;
  family_plans?: string | null;
  religion?: string | null;
  drinking?: string | null;
  dating_preferences?: string[] | null;
  show_university?: boolean | null;
  show_relationship_type?: boolean | null;
  show_ethnicity?: boolean | null;
  show_children?: boolean | null;
  show_family_plans?: boolean | null;
  show_religion?: boolean | null;
  show_drinking?: boolean | null;
}

/** The whole profile as the member saves it, in the order in which it is sent; an unset member is left out. */
export interface ProfileUpsertPayload {
  name: string;
  dob: string;
  gender: string;
  height_cm: number | undefined;
  location: StructuredLocation | null;
  university: string | null;
  class_year: string | null;
  intent: string;
  bio: string;
  interests: string[];
  photo_urls: string[];
  prompts: PromptAnswer[];
  relationship_type: string | null;
  ethnicity: string[] | null;
  children: string | null;
  family_plans: string | null;
  religion: string | null;
  drinking: string | null;
  dating_preferences: string[] | null;
}
