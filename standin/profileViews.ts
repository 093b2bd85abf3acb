/*
 * Turns a stored member into the payloads the app receives: one for the member in person, one for
 * somebody else who looks at them. Both views share the helpers for photo addresses and assets, so
 * a picture has the same addresses in either. They differ in how they treat hidden answers: the
 * own view keeps every answer and adds flags that say which ones others can see, while the public
 * view puts null in place of a hidden answer. The views work on the member as it stands at the
 * moment of the call.
 */
import type { FeedProfile } from '../src/services/api/feedApi';
import type { MyProfilePayload, ProfileVisibilityFlags, ServerPhotoAsset } from '../src/services/api/profileReplies';
import type { StructuredLocation } from '../src/services/structuredLocation';
import { accountKeyOf, ageOf, type Member, type Photo, shownPhotos } from './members';
import { publicSong } from './songRoutes';
import type { World } from './world';

/** A profile as its own member sees it, and as the others do. */

const EARTH_RADIUS_KM = 6371;
const PHOTO_WIDTH = 800;
const PHOTO_HEIGHT = 1000;

/**
 * The compiler checks that each entry is a key of ProfileVisibilityFlags, but not that the list is
 * complete. A flag that the type gains has to be added here by hand.
 */
export const VISIBILITY_FLAGS = [
  'show_university',
  'show_relationship_type',
  'show_ethnicity',
  'show_children',
  'show_family_plans',
  'show_religion',
  'show_drinking',
] as const satisfies readonly (keyof ProfileVisibilityFlags)[];

/**
 * The profile stores what is hidden, the payload says what is shown, hence the negation. With only
 * 'show_religion' in `hidden`, that flag becomes false and the other six true.
 */
export const visibilityOf = ({ profile }: Member): ProfileVisibilityFlags =>
  Object.fromEntries(VISIBILITY_FLAGS.map((flag) => [flag, !profile.hidden.includes(flag)]));

/**
 * The origin is read at each call, because the server fills it in only once it knows its port.
 */
export const pictureUrl = (world: World, picture: string, size: 'feed' | 'full' | 'thumb' = 'full'): string =>
  `${world.origin}/media/${picture}/${size}.jpg`;

export const photoUrls = (world: World, member: Member): string[] =>
  shownPhotos(member).map(({ picture }) => pictureUrl(world, picture));

export const mainPhotoUrl = (world: World, member: Member): string | null => photoUrls(world, member)[0] ?? null;

/**
 * Focus point and size are the same constants for every picture; nothing is measured. `url` and
 * `variants.full` are the same address, since 'full' is the default size.
 */
const photoAsset = (world: World, { picture }: Photo): ServerPhotoAsset => ({
  url: pictureUrl(world, picture),
  focus_x: 0.5,
  focus_y: 0.38,
  width: PHOTO_WIDTH,
  height: PHOTO_HEIGHT,
  variants: {
    feed: pictureUrl(world, picture, 'feed'),
    full: pictureUrl(world, picture, 'full'),
    thumb: pictureUrl(world, picture, 'thumb'),
  },
});

/**
 * Seven days in milliseconds.
 */
const NAME_CHANGE_MS = 7 * 86_400_000;

/** When the first name may change again; null when it may now. */
export function nameChangeAvailableAt(member: Member): string | null {
  const { nameChangedAt } = member.profile;
  if (!nameChangedAt) return null;
  // A name changed on 1 March at 12:00 UTC gives 8 March at 12:00 UTC. Once that moment has come
  // the answer is null, just as for a name that was never changed.
  const availableAt = Date.parse(nameChangedAt) + NAME_CHANGE_MS;
  return availableAt > Date.now() ? new Date(availableAt).toISOString() : null;
}

export function ownProfile(world: World, member: Member): MyProfilePayload {
  // The bookkeeping fields are taken out so that `answers` holds only what goes out as it is.
  // Whatever else is added to the profile reaches its member through that spread, unless it is
  // taken out here too.
  const { hidden, nameChangedAt, genderChanged, dobChanged, status, ...answers } = member.profile;
  // The order of the spreads decides who wins: answers override the fields above them, and the
  // photos and visibility flags below override the answers. A status of 'none' goes out as 'draft'
  // with has_profile false and onboarding_draft_active false.
  return {
    user_id: member.id,
    has_profile: status !== 'none',
    status: status === 'none' ? 'draft' : status,
    onboarding_draft_active: status === 'draft',
    email: member.email,
    username: member.username,
    account_key: accountKeyOf(member),
    auth_method: member.authMethod,
    auth_provider: member.authMethod === 'social' ? 'google' : member.authMethod,
    requires_email_verification: !member.accountVerified,
    requires_profile_verification: member.requiresProfileVerification,
    profile_verification_prechecked: member.profileVerificationPrechecked,
    username_recovery_setup_completed: member.recoverySetupCompleted,
    email_verified: member.emailVerified,
    phone_verified: false,
    account_verified: member.accountVerified,
    is_verified: member.verification === 'approved',
    ...repairOf(member),
    name_change_available_at: nameChangeAvailableAt(member),
    gender_change_available: !genderChanged,
    dob_change_available: !dobChanged,
    ...answers,
    photo_urls: photoUrls(world, member),
    photo_assets: shownPhotos(member).map((photo) => photoAsset(world, photo)),
    ...visibilityOf(member),
  };
}

/** Older profiles may lack a birthday or a height, which the app then asks for. */
export function repairOf(member: Member) {
  const { status, dob, height_cm } = member.profile;
  // Only an active profile is asked for repairs; a draft gets an empty list. An active one with a
  // height but no birthday gives ['dob'], and so identity_repair_required is true.
  const fields = status === 'active' ? [...(dob ? [] : ['dob']), ...(height_cm ? [] : ['height_cm'])] : [];
  return { identity_repair_required: fields.length > 0, identity_repair_fields: fields };
}

/** What another member gets to see: hidden answers are left out. */
export function publicProfile(world: World, member: Member, viewer: Member): FeedProfile {
  const { profile, privacy } = member;
  const unless = <Value>(flag: string, value: Value): Value | null => (profile.hidden.includes(flag) ? null : value);
  // Worked out ahead because same_campus needs the same masked value. With a hidden university it
  // is null and same_campus is false, so that flag cannot give the hidden answer away.
  const university = unless('show_university', profile.university);
  // showLocation governs both the place and the distance, since a distance alone would still hint
  // at where somebody is. An empty bio goes out as null.
  return {
    user_id: member.id,
    name: profile.name,
    age: ageOf(member),
    gender: profile.gender,
    height_cm: profile.height_cm,
    location: privacy.showLocation ? profile.location : null,
    university,
    show_university: !profile.hidden.includes('show_university'),
    distance_km: privacy.showLocation ? distanceKm(profile.location, viewer.profile.location) : null,
    intent: profile.intent,
    bio: profile.bio || null,
    interests: profile.interests,
    photo_urls: photoUrls(world, member),
    photo_assets: shownPhotos(member).map((photo) => photoAsset(world, photo)),
    prompts: profile.prompts,
    is_verified: member.verification === 'approved',
    last_active: privacy.showLastActive ? member.lastActive : null,
    relationship_type: unless('show_relationship_type', profile.relationship_type),
    children: unless('show_children', profile.children),
    family_plans: unless('show_family_plans', profile.family_plans),
    religion: unless('show_religion', profile.religion),
    drinking: unless('show_drinking', profile.drinking),
    ethnicity: unless('show_ethnicity', profile.ethnicity),
    same_campus: university !== null && university === viewer.profile.university,
    song: publicSong(world, member),
  };
}

/**
 * Great-circle distance by the haversine formula, in kilometres; null when either place is
 * unknown.
 */
export function distanceKm(one: StructuredLocation | null, other: StructuredLocation | null): number | null {
  if (!one || !other) return null;
  const radians = (degrees: number) => (degrees * Math.PI) / 180;
  const a =
    Math.sin(radians(other.lat - one.lat) / 2) ** 2 +
    Math.cos(radians(one.lat)) * Math.cos(radians(other.lat)) * Math.sin(radians(other.lng - one.lng) / 2) ** 2;
  // Multiplying by ten before rounding and dividing after it keeps one decimal. Two places one
  // degree of latitude apart on the same meridian are about 111.19 km apart, which becomes 111.2.
  return Math.round(EARTH_RADIUS_KM * 2 * Math.asin(Math.sqrt(a)) * 10) / 10;
}
