import type { ProfilePhotoRecord } from '../../services/api/photoApi';

interface PhotoFacts {
  isHosted: boolean;
  index: number;
  meta: ProfilePhotoRecord | undefined;
  replacingThisPhoto: boolean;
}

export function photoTileActions({ isHosted, index, meta, replacingThisPhoto }: PhotoFacts) {
  if (!isHosted) return { canReplace: false, canMakeMain: false, canRemove: true, lastPhotoLocked: false };
  const isBusy = replacingThisPhoto || meta?.replacement?.status === 'checking';
  const lastPhotoLocked = meta?.can_remove === false;
  return {
    canReplace: !isBusy,
    canMakeMain: index > 0 && !isBusy,
    canRemove: !lastPhotoLocked && !isBusy,
    lastPhotoLocked,
  };
}

const REPLACEMENT_LABELS: Readonly<Record<string, string>> = {
  checking: 'Checking new photo',
  in_review: 'New photo in review',
  not_used: 'New photo not used',
};

export const replacementLabel = (status: string | undefined): string | undefined => REPLACEMENT_LABELS[status ?? ''];

export const isLastPhotoRemoveError = (message: string | undefined): boolean =>
  /needs at least one photo/i.test(message ?? '');

export type ReplacementOutcome = 'done' | 'gone' | 'checking' | 'in_review' | 'not_used';

/** What became of a new photo that was sent in an old one's place. */
export function replacementOutcome(
  photos: readonly ProfilePhotoRecord[],
  oldId: number,
  newId: number,
): ReplacementOutcome {
  const old = photos.find(({ id }) => id === oldId);
  if (!old) return photos.some(({ id }) => id === newId) ? 'done' : 'gone';
  if (old.replacement?.photo_id !== newId) return 'checking';
  const { status } = old.replacement;
  return status === 'in_review' || status === 'not_used' ? status : 'checking';
}
