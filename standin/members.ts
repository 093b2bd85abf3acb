import { birthdayAge } from '../src/answers/birthdayRules';
import type { PromptAnswer } from '../src/services/profileRecords';
import type { StructuredLocation } from '../src/services/structuredLocation';

/** A member as the service knows one. */
export interface Member {
  id: number;
  email: string | null;
  username: string | null;
  password: string | null;
  authMethod: 'email' | 'username' | 'social';
  emailVerified: boolean;
  accountVerified: boolean;
  /** A selfie showed a face that the service can compare later ones with. */
  faceVerified: boolean;
  requiresProfileVerification: boolean;
  profileVerificationPrechecked: boolean;
  recoverySetupCompleted: boolean;
  recovery: { contact: string; phrase: string } | null;
  status: 'active' | 'suspended' | 'banned';
  statusReason: string | null;
  appeals: { id: number; status: string; reason: string; admin_response?: string }[];
  /** Ordinary calls are refused with "User inactive", whatever the status says. */
  inactive: boolean;
  /** Token refreshes are refused with the status, which makes the app lock itself. */
  locked: boolean;
  mail: Mail;
  profile: Profile;
  photos: Photo[];
  verification: 'none' | 'pending' | 'approved' | 'rejected';
  privacy: { pausedUntil: string | null; showLastActive: boolean; showLocation: boolean; stealth: boolean };
  songs: OwnSongs;
  daily: { enabled: boolean; quizVersion: string; answers: Record<string, string>; streak: number };
  /** Whether the service may find people for the member; null: not asked yet. */
  matchmaker: boolean | null;
  /** When the member is usually free, each week. */
  freeTimes: { weekday: number; hour: number; minute: number }[];
  lastActive: string;
}

/** What the member saved, under the names of the protocol. */
export interface Profile {
  /** "none": the member has not begun one. */
  status: 'none' | 'draft' | 'active';
  name: string;
  /** Year, month and day joined by "-". */
  dob: string;
  gender: string;
  height_cm: number | null;
  location: StructuredLocation | null;
  university: string | null;
  class_year: string | null;
  intent: string;
  bio: string;
  interests: string[];
  prompts: PromptAnswer[];
  relationship_type: string | null;
  ethnicity: string[];
  children: string | null;
  family_plans: string | null;
  religion: string | null;
  drinking: string | null;
  dating_preferences: string[];
  /** Answers that others don't see, by the name of their flag, such as "show_religion". */
  hidden: string[];
  nameChangedAt: string | null;
  genderChanged: boolean;
  dobChanged: boolean;
}

/** A song that a member put on the profile. What becomes of it follows from its age and from `checks.song`. */
export interface SavedSong {
  id: number;
  upload: number;
  title: string;
  startMs: number;
  savedAt: number;
}

interface OwnSongs {
  live: SavedSong | null;
  pending: SavedSong | null;
  /** Of people in the seeds: the tune that others hear. */
  tune: number | null;
  /** Set while the member may not add a song. */
  blockedMessage: string | null;
}

export interface Photo {
  id: number;
  /** Names the picture among the stored ones. */
  picture: string;
  /** Until this time the photo is still being looked at. */
  checkedAt: string;
  /** The photo whose place this one takes once it has been looked at. */
  replaces: number | null;
  replacement: { photo_id: number; status: 'checking' | 'in_review' | 'not_used' } | null;
}

/** The latest verification mail, and the password code that "forgot password" sends. */
interface Mail {
  code: string;
  /** "bounced", "failed" and "suppressed" are trouble. */
  delivery: string;
  deliveryId: number;
  reviewRequested: boolean;
}

/** The code of every mail, unless a test chooses another. */
export const MAIL_CODE = '123456';

export const emptyProfile = (): Profile => ({
  status: 'none',
  name: '',
  dob: '',
  gender: '',
  height_cm: null,
  location: null,
  university: null,
  class_year: null,
  intent: '',
  bio: '',
  interests: [],
  prompts: [],
  relationship_type: null,
  ethnicity: [],
  children: null,
  family_plans: null,
  religion: null,
  drinking: null,
  dating_preferences: [],
  hidden: [],
  nameChangedAt: null,
  genderChanged: false,
  dobChanged: false,
});

/** A member for whom no gate of the account stands, but for what is given. */
export const newMember = (given: Partial<Member> & Pick<Member, 'id'>): Member => ({
  email: null,
  username: null,
  password: null,
  authMethod: given.username && !given.email ? 'username' : 'email',
  emailVerified: Boolean(given.email),
  accountVerified: true,
  faceVerified: false,
  requiresProfileVerification: false,
  profileVerificationPrechecked: true,
  recoverySetupCompleted: true,
  recovery: null,
  status: 'active',
  statusReason: null,
  appeals: [],
  inactive: false,
  locked: false,
  mail: { code: MAIL_CODE, delivery: 'delivered', deliveryId: 1, reviewRequested: false },
  profile: emptyProfile(),
  photos: [],
  verification: 'none',
  privacy: { pausedUntil: null, showLastActive: true, showLocation: true, stealth: false },
  songs: { live: null, pending: null, tune: null, blockedMessage: null },
  daily: { enabled: true, quizVersion: '1', answers: {}, streak: 0 },
  matchmaker: null,
  freeTimes: [],
  lastActive: new Date().toISOString(),
  ...given,
});

/** Whoever signed up with a user name keeps the key when an address is added. */
export const accountKeyOf = ({ authMethod, email, username }: Member): string =>
  authMethod === 'username' || email === null ? `username:${username}` : email;

export const ageOf = (member: Member): number | null => {
  const [year, month, day] = member.profile.dob.split('-').map(Number);
  return year && month && day ? birthdayAge({ year, month, day }) : null;
};

/** Photos that others may see: a replacement waits until it has been looked at. */
export const shownPhotos = (member: Member): Photo[] => member.photos.filter((photo) => photo.replaces === null);

/** A profile takes part once it is finished and shows at least one photo. */
export const canInteract = (member: Member): boolean =>
  member.profile.status === 'active' && shownPhotos(member).length > 0;

export const isPaused = (member: Member): boolean =>
  member.privacy.pausedUntil !== null && Date.parse(member.privacy.pausedUntil) > Date.now();
