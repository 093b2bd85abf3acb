import { isProfileAnswerVisible, type ProfileVisibilityFlag } from '../answers/answerVisibility';
import type { ProfileCard } from '../discovery/profileCard';
import { isHostedProfilePhotoUrl } from '../media/photoReferences';
import type { UserProfile } from '../services/profileRecords';
import { normalizePhotoAssets, photoAssetsToDisplayUrls } from '../ui/photoAssets';
import { calculateAge } from './ownProfileDisplay';

interface Seen {
  showsLocation: boolean;
  verified: boolean;
}

/** The own profile as it comes to others: without the answers that the member hides. */
export function ownProfileToCard(profile: UserProfile | null, { showsLocation, verified }: Seen): ProfileCard {
  const shown = <Value>(flag: ProfileVisibilityFlag, value: Value | undefined) =>
    isProfileAnswerVisible(profile, flag) ? value : undefined;
  const urls = profile?.photos.filter(isHostedProfilePhotoUrl) ?? [];
  // Photos change places; what is known of one stays with its address.
  const records = urls.map((url) => profile?.photoAssets?.find((asset) => asset.url === url) ?? {});
  const photoAssets = normalizePhotoAssets(urls, records);
  return {
    id: 0,
    name: profile?.name || 'Your Name',
    age: calculateAge(profile?.dob),
    gender: profile?.gender ?? '',
    heightCm: profile?.heightCm,
    location: showsLocation ? (profile?.location ?? null) : null,
    distance: -1,
    intent: profile?.intent ?? '',
    bio: profile?.bio.trim() ?? '',
    interests: profile?.interests ?? [],
    photos: photoAssetsToDisplayUrls(photoAssets),
    photoAssets,
    prompts: profile?.prompts.slice(0, 3) ?? [],
    verified,
    lastActive: null,
    religion: shown('showReligion', profile?.religion),
    relationshipType: shown('showRelationshipType', profile?.relationshipType),
    ethnicity: shown('showEthnicity', profile?.ethnicity),
    children: shown('showChildren', profile?.children),
    familyPlans: shown('showFamilyPlans', profile?.familyPlans),
    drinking: shown('showDrinking', profile?.drinking),
    sameCampus: false,
    song: null,
  };
}
