import { feedProfileToProfileCard } from '../discovery/buildProfileCard';
import { calculateDiscoveryAgeFromDob } from '../discovery/discoveryAgeRange';
import type { ProfileCard } from '../discovery/profileCard';
import type { PublicProfilePayload } from '../services/api/profileReplies';

/** A profile that was asked for by itself says less than one of the feed, and some of it in another way. */
export const publicProfileToCard = (userId: number, profile: PublicProfilePayload): ProfileCard =>
  feedProfileToProfileCard({
    ...profile,
    user_id: userId,
    name: profile.name ?? '',
    age: profile.age ?? calculateDiscoveryAgeFromDob(profile.dob),
    gender: profile.gender ?? '',
    height_cm: profile.height_cm ?? null,
    location: profile.location ?? null,
    university: (profile.show_university && profile.university) || null,
    distance_km: null,
    intent: profile.intent ?? '',
    bio: profile.bio ?? null,
    last_active: null,
    relationship_type: profile.relationship_type ?? null,
    children: profile.children ?? null,
    family_plans: profile.family_plans ?? null,
    religion: profile.religion ?? null,
    drinking: profile.drinking ?? null,
    ethnicity: profile.ethnicity ?? null,
  });
