import { PROFILE_VISIBILITY_FLAGS } from '../../answers/answerVisibility';
import { PROFILE_ANSWERS } from '../../services/profileAnswers';
import type { UserProfile } from '../../services/profileRecords';

type ProfileField = keyof UserProfile;

/** Photos come and go through calls of their own: of them, only a new order is marked, by whoever changes it. */
const MARKABLE: ReadonlySet<string> = new Set(
  [...PROFILE_ANSWERS, ...PROFILE_VISIBILITY_FLAGS].filter((field) => field !== 'photos'),
);

/** Whether the service tells the member's other phones of it. */
export const isShared = (field: string): boolean => field === 'photos' || MARKABLE.has(field);

const isSameValue = (one: unknown, other: unknown): boolean =>
  one === other || JSON.stringify(one) === JSON.stringify(other);

export const pickFields = <Picked extends object>(record: Picked, fields: readonly (keyof Picked)[]): Partial<Picked> =>
  Object.fromEntries(fields.map((field) => [field, record[field]])) as Partial<Picked>;

export const changedFields = (one: Partial<UserProfile>, other: Partial<UserProfile>): ProfileField[] =>
  [...new Set([...Object.keys(one), ...Object.keys(other)] as ProfileField[])].filter(
    (field) => !isSameValue(one[field], other[field]),
  );

/** Marks answers of this phone that the service has yet to accept: until then its own word on them is older. */
export function markUnsent(profile: UserProfile, fields: readonly ProfileField[]): UserProfile {
  const { unsent = [] } = profile;
  const added = fields.filter((field) => MARKABLE.has(field) && !unsent.includes(field));
  return added.length > 0 ? { ...profile, unsent: [...unsent, ...added] } : profile;
}

export function markSent(profile: UserProfile, fields: readonly ProfileField[]): UserProfile {
  const unsent = profile.unsent?.filter((field) => !fields.includes(field));
  return { ...profile, unsent: unsent?.length ? unsent : undefined };
}

export const markPhotoOrder = (profile: UserProfile): UserProfile =>
  profile.unsent?.includes('photos') ? profile : { ...profile, unsent: [...(profile.unsent ?? []), 'photos'] };

/** Gives an answer of the service the phone's unsent answers back; both lists of photos are merged already. */
export const keepUnsent = (profile: UserProfile, answered: UserProfile): UserProfile => ({
  ...answered,
  ...pickFields(profile, profile.unsent?.filter((field) => field !== 'photos') ?? []),
});
