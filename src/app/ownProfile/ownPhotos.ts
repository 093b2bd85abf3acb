import type { OwnPhotoList } from '../../profile/ownPhotoList';
import { fetchMyPhotos, type ProfilePhotoRecord } from '../../services/api/photoApi';
import { getErrorMessage } from '../../services/requests/errorText';
import { getShell } from '../shellState';
import { captureProfileScope, commitProfile, isProfileScopeStillCurrent, profileToChange } from './profileCommit';
import { sanitizeStoredPhotoUrls } from './profileRules';
import { onSaveProfile } from './profileSaves';
import { askAboutProfile, commitAnswer, inProfileTurn, tellAboutProfile } from './profileWrites';
import { mergeHostedPhotos } from './serverProfileMerge';
import { markPhotoOrder } from './unsentAnswers';

const isSameList = (one: readonly string[], other: readonly string[]): boolean => one.join() === other.join();

/** Shows and stores a change of the photo list at once. */
export function changeProfilePhotos(change: (photos: string[]) => string[], { isNewOrder = false } = {}): void {
  const profile = getShell().latestProfile;
  if (!profile) return;
  const before = sanitizeStoredPhotoUrls(profile.photos);
  const photos = change(before);
  if (isSameList(before, photos)) return;
  commitProfile({ ...(isNewOrder ? markPhotoOrder(profile) : profile), photos }).catch((error: unknown) => {
    console.warn('[profile] the photo list was not stored:', getErrorMessage(error));
  });
}

/** Has no other answer of the service decide the photo list until `send` has ended. Rejects as `send` does. */
async function tellAboutPhotos(send: () => Promise<unknown>): Promise<void> {
  const scope = captureProfileScope();
  if (!scope) return;
  await tellAboutProfile(scope, { told: ['photos'] }, async () => {
    // After a save that is on its way: it carries the order of before.
    await inProfileTurn(scope, async () => (await isProfileScopeStillCurrent(scope)) && send());
    return (profile) => profile;
  });
}

/** What the service says of each photo; the list follows it. Rejects when it can't be had. */
async function refreshPhotos(): Promise<ProfilePhotoRecord[]> {
  const scope = captureProfileScope();
  if (!scope) return [];
  const question = askAboutProfile(scope);
  const records = await fetchMyPhotos();
  if (!(await isProfileScopeStillCurrent(scope))) return [];
  const hosted = records.map(({ url }) => url);
  const latest = profileToChange();
  if (!isSameList(latest.photos, mergeHostedPhotos(hosted, latest))) {
    await commitAnswer(question, (profile) => ({ ...profile, photos: mergeHostedPhotos(hosted, profile) }));
  }
  return records;
}

export const ownPhotos: OwnPhotoList = {
  read: () => sanitizeStoredPhotoUrls(getShell().latestProfile?.photos ?? []),
  change: changeProfilePhotos,
  tell: tellAboutPhotos,
  // It goes with the whole profile.
  sendOrder: async () => {
    await onSaveProfile({}, { keepUnheard: true }).catch(() => {});
  },
  refresh: refreshPhotos,
};
