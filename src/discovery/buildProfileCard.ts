import { formatHeightFromCm } from '../answers/heightRules';
import { parseJson } from '../device/localStore';
import type { LocalFeedCard } from '../people/feedStore';
import { type FeedProfile, feedProfile } from '../services/api/feedApi';
import { decodeHtmlEntities } from '../services/htmlEntities';
import type { PhotoAsset } from '../services/profileRecords';
import { parseStructuredLocationJson, serializeStructuredLocation } from '../services/structuredLocation';
import { toProfileCardSong } from '../song/songRecords';
import { isShareableImageUri, normalizePhotoAssets, photoAssetsToDisplayUrls } from '../ui/photoAssets';
import type { ProfileDetailItem } from '../ui/TesseraDetailsCard';
import type { ProfileCard } from './profileCard';

const textOrAbsent = (text: string | null | undefined): string | undefined => decodeHtmlEntities(text) || undefined;

const decodeAll = (texts: readonly string[]): string[] => texts.map((text) => decodeHtmlEntities(text));

const isDisplayable = (asset: PhotoAsset): boolean => photoAssetsToDisplayUrls([asset]).length > 0;

/** What a page of the feed, or a Daily introduction, says of somebody. */
export function feedProfileToProfileCard(profile: FeedProfile): ProfileCard {
  // Only photos that can be drawn stay, so that both lists keep the same places.
  const photoAssets = normalizePhotoAssets(profile.photo_urls ?? [], profile.photo_assets).filter(isDisplayable);
  return {
    id: profile.user_id,
    name: decodeHtmlEntities(profile.name),
    age: profile.age,
    gender: decodeHtmlEntities(profile.gender),
    heightCm: profile.height_cm ?? undefined,
    location: profile.location,
    // The service may tell a school that the member hides.
    university: profile.show_university === false ? undefined : textOrAbsent(profile.university),
    distance: profile.distance_km ?? -1,
    intent: decodeHtmlEntities(profile.intent),
    bio: decodeHtmlEntities(profile.bio),
    interests: decodeAll(profile.interests ?? []),
    photos: photoAssetsToDisplayUrls(photoAssets),
    photoAssets,
    prompts: (profile.prompts ?? []).map(({ question, answer }) => ({
      question: decodeHtmlEntities(question),
      answer: decodeHtmlEntities(answer),
    })),
    verified: profile.is_verified,
    lastActive: profile.last_active,
    relationshipType: textOrAbsent(profile.relationship_type),
    children: textOrAbsent(profile.children),
    familyPlans: textOrAbsent(profile.family_plans),
    religion: textOrAbsent(profile.religion),
    drinking: textOrAbsent(profile.drinking),
    ethnicity: profile.ethnicity ? decodeAll(profile.ethnicity) : undefined,
    sameCampus: profile.same_campus ?? false,
    song: toProfileCardSong(profile.song),
  };
}

const toJson = (value: unknown): string | null => (value == null ? null : JSON.stringify(value));

/** Texts are kept as the service sent them. */
export const feedProfileToLocalFeedCard = (profile: FeedProfile, fetchedAt: number): LocalFeedCard => ({
  user_id: profile.user_id,
  name: profile.name,
  age: profile.age,
  gender: profile.gender,
  height_cm: profile.height_cm,
  location_json: profile.location && serializeStructuredLocation(profile.location),
  university: profile.university,
  show_university: profile.show_university ?? true,
  intent: profile.intent,
  bio: profile.bio,
  interests_json: JSON.stringify(profile.interests ?? []),
  photo_urls_json: JSON.stringify(profile.photo_urls ?? []),
  photo_assets_json: toJson(profile.photo_assets),
  prompts_json: toJson(profile.prompts),
  is_verified: profile.is_verified,
  distance_km: profile.distance_km,
  last_active: profile.last_active,
  relationship_type: profile.relationship_type,
  ethnicity_json: toJson(profile.ethnicity),
  children: profile.children,
  family_plans: profile.family_plans,
  religion: profile.religion,
  drinking: profile.drinking,
  same_campus: profile.same_campus ?? false,
  song_json: toJson(profile.song),
  fetched_at: new Date(fetchedAt).toISOString(),
});

/** Null for a row that no longer makes a profile. What is damaged in a good one is left out. */
export function localFeedCardToProfileCard(row: LocalFeedCard): ProfileCard | null {
  const profile = feedProfile({
    ...row,
    location: parseStructuredLocationJson(row.location_json),
    interests: parseJson(row.interests_json),
    photo_urls: parseJson(row.photo_urls_json),
    photo_assets: parseJson(row.photo_assets_json),
    prompts: parseJson(row.prompts_json),
    ethnicity: parseJson(row.ethnicity_json),
    song: parseJson(row.song_json),
  });
  if (!profile) return null;
  const card = feedProfileToProfileCard(profile);
  return {
    ...card,
    prompts: card.prompts.filter(({ question, answer }) => question && answer),
    ethnicity: card.ethnicity?.length ? card.ethnicity : undefined,
  };
}

/** Nobody is shown without a face. */
export const hasProfileCardDisplayPhoto = ({ photos }: Pick<ProfileCard, 'photos'>): boolean =>
  photos.some(isShareableImageUri);

type MaybeItem = readonly [icon: ProfileDetailItem['icon'], label: string | false | undefined, topic?: string];

const present = (items: readonly MaybeItem[]): ProfileDetailItem[] =>
  items.flatMap(([icon, label, topic]) => (label ? [{ icon, label, topic }] : []));

/** The first pill: in the deck what both have in common, on a screen of their own how old they are. */
type FirstPill = 'campus' | 'age';

export const buildTopPills = (
  card: ProfileCard,
  { heightUnit, first }: { heightUnit: 'm' | 'ft'; first: FirstPill },
): ProfileDetailItem[] =>
  present([
    first === 'campus'
      ? ['school-outline', card.sameCampus && 'Same campus']
      : ['person-outline', card.age ? String(card.age) : undefined, 'Age'],
    ['person-circle-outline', card.gender, 'Gender'],
    ['search-outline', card.intent, 'Looking for'],
    ['resize-outline', card.heightCm ? formatHeightFromCm(card.heightCm, heightUnit) : undefined, 'Height'],
  ]);

export const buildDetailRows = (card: ProfileCard): ProfileDetailItem[] =>
  present([
    ['diamond-outline', card.intent, 'Looking for'],
    ['book-outline', card.religion, 'Religion'],
    ['school-outline', card.university, 'School'],
    ['people-outline', card.relationshipType, 'Relationship type'],
    ['globe-outline', card.ethnicity?.join(', '), 'Ethnicity'],
    ['happy-outline', card.children, 'Children'],
    ['home-outline', card.familyPlans, 'Family plans'],
    ['wine-outline', card.drinking, 'Drinking'],
  ]);
