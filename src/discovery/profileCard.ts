import type { PhotoAsset, PromptAnswer } from '../services/profileRecords';
import type { StructuredLocation } from '../services/structuredLocation';
import type { ProfileCardSong } from '../song/songRecords';

/** Another member's profile as cards and screens draw it: every text decoded, every photo displayable. */
export interface ProfileCard {
  id: number;
  name: string;
  age: number | null;
  gender: string;
  heightCm?: number;
  location: StructuredLocation | null;
  university?: string;
  /** Kilometres; -1 when unknown. */
  distance: number;
  intent: string;
  bio: string;
  interests: string[];
  photos: string[];
  /** Parallel to `photos`. */
  photoAssets: PhotoAsset[];
  prompts: PromptAnswer[];
  verified: boolean;
  /** The time of the last visit, for a label that stays true. */
  lastActive: string | null;
  relationshipType?: string;
  children?: string;
  familyPlans?: string;
  religion?: string;
  drinking?: string;
  ethnicity?: string[];
  sameCampus: boolean;
  song: ProfileCardSong | null;
}
