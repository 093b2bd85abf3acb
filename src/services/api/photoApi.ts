import { inTurn } from '../inTurn';
import { pause } from '../pause';
import { dedupeRequest } from '../requests/apiCache';
import {
  ApiError,
  ignoreNotFound,
  type PhotoAction,
  rawDetailOr,
  toPhotoError,
  UnsettledUploadError,
  WithdrawnUploadError,
} from '../requests/apiErrors';
import { getErrorMessage } from '../requests/errorText';
import { flag, listOf, number, numberOrNull, or, type Read, recordOf, text, textOrNull } from '../requests/replyShapes';
import { askService, imageForm, tellService } from '../requests/serviceCalls';
import { getCurrentAuthSessionScope } from '../session/authScope';

const PHOTOS = '/profiles/me/photos';

const savedPhoto = recordOf({ id: number, url: text });

/** A photo that the service has taken. */
type SavedPhoto = Read<typeof savedPhoto>;

const myPhoto = recordOf(
  {
    id: number,
    url: text,
    /** "processing" while the photo is checked. */
    moderation_status: textOrNull,
    /** The photo that is to take this one's place. */
    replacement: or(recordOf({ photo_id: numberOrNull, status: or(text, '') }), null),
  },
  { can_remove: flag },
);

export type ProfilePhotoRecord = Read<typeof myPhoto>;

export const uploadSession = recordOf({ upload_id: number, upload_url: text });

/** The address to which a file may be uploaded, and the number under which it is taken over afterwards. */
export type UploadSession = Read<typeof uploadSession>;

/** The member's photos in their order; the first is the main one. */
export const fetchMyPhotos = (): Promise<ProfilePhotoRecord[]> =>
  askService(PHOTOS, { failure: rawDetailOr('Failed to load photos'), read: listOf(myPhoto) });

/**
 * The service takes one photo change of a member at a time, so each waits for the one before it, whoever asked for it.
 * What one account asked for is never done for the next, and never keeps the next one waiting.
 */
const changePhotos = <Result>(
  change: (accountScope: string | undefined) => Promise<Result>,
  accountScope = getCurrentAuthSessionScope()?.accountKey,
): Promise<Result> => inTurn(`${PHOTOS} ${accountScope}`, () => change(accountScope));

const photoFailure = (action: PhotoAction) => (error: unknown) => {
  throw toPhotoError(error, action);
};

export const createMyPhotoUpload = (
  mimeType = 'image/jpeg',
  replacesPhotoId?: number | null,
  accountScope?: string,
): Promise<UploadSession> =>
  changePhotos(
    (account) =>
      askService(`${PHOTOS}/uploads`, {
        method: 'POST',
        body: { mime_type: mimeType, replaces_photo_id: replacesPhotoId ?? undefined },
        accountScope: account,
        failure: rawDetailOr('Failed to create upload session'),
        read: uploadSession,
      }),
    accountScope,
  ).catch(photoFailure('upload'));

const FINALIZE_FAILED = 'Photo upload failed.';
const FINALIZE_RETRY_DELAYS_MS = [500, 1_000, 1_500];
const STILL_UPLOADING = 'photo still uploading';
const NOT_ARRIVED = [STILL_UPLOADING, 'upload not found in storage yet'];
const PASSING_DETAILS = [...NOT_ARRIVED, 'storage service is temporarily unavailable'];
const PASSING_STATUSES = [408, 423, 425, 429];
/** Answers of a gate before the service, or of an ended session: neither knows what became of an earlier try. */
const BLIND_STATUSES = [401, 502, 503, 504];

/**
 * Makes an uploaded file a photo of the profile; asked again, it gives the same photo. The storage may take a moment to
 * know the file. Fails with an `UnsettledUploadError` while nobody knows whether the photo was made. `isWithdrawn` is
 * asked when the call has its turn, which may be long after this.
 */
export const finalizeMyPhotoUpload = (
  uploadId: number,
  replacesPhotoId?: number | null,
  accountScope?: string,
  isWithdrawn?: () => boolean,
): Promise<SavedPhoto> =>
  dedupeRequest(`photo upload ${uploadId}`, 'POST', () =>
    changePhotos((account) => {
      if (isWithdrawn?.()) throw new WithdrawnUploadError();
      return finalizeWithRetries(uploadId, replacesPhotoId, account);
    }, accountScope).catch((error: unknown) => {
      if (isUnsettled(error)) throw new UnsettledUploadError(toPhotoError(error, 'upload').message);
      throw includesAny(error, [STILL_UPLOADING]) ? new Error(FINALIZE_FAILED) : toPhotoError(error, 'upload');
    }),
  );

function isUnsettled(error: unknown): boolean {
  if (error instanceof WithdrawnUploadError || includesAny(error, NOT_ARRIVED)) return false;
  if (!(error instanceof ApiError && error.status)) return true;
  // An earlier try may be the update that is in progress.
  const isBlind = [...PASSING_STATUSES, ...BLIND_STATUSES].includes(error.status);
  return isBlind || includesAny(error, ['photo update already in progress']);
}

async function finalizeWithRetries(
  uploadId: number,
  replacesPhotoId: number | null | undefined,
  accountScope: string | undefined,
): Promise<SavedPhoto> {
  for (let attempt = 0; ; attempt += 1) {
    try {
      return await askService(`${PHOTOS}/uploads/${uploadId}/finalize`, {
        method: 'POST',
        body: replacesPhotoId ? { replaces_photo_id: replacesPhotoId } : undefined,
        accountScope,
        failure: rawDetailOr(FINALIZE_FAILED),
        read: savedPhoto,
      });
    } catch (error) {
      const delay = FINALIZE_RETRY_DELAYS_MS[attempt];
      if (delay === undefined || !mayPass(error)) throw error;
      await pause(delay);
    }
  }
}

const includesAny = (error: unknown, texts: readonly string[]): boolean => {
  const message = getErrorMessage(error).toLowerCase();
  return texts.some((text) => message.includes(text));
};

const mayPass = (error: unknown): boolean =>
  !(error instanceof ApiError && error.status) ||
  error.status >= 500 ||
  PASSING_STATUSES.includes(error.status) ||
  includesAny(error, PASSING_DETAILS);

/** An upload that the service no longer knows counts as cancelled. */
export const cancelMyPhotoUpload = (uploadId: number): Promise<void> =>
  dedupeRequest(`photo upload ${uploadId}`, 'DELETE', () =>
    changePhotos((accountScope) =>
      tellService(`${PHOTOS}/uploads/${uploadId}`, {
        method: 'DELETE',
        accountScope,
        failure: rawDetailOr('Photo upload cleanup failed'),
      }).catch(ignoreNotFound),
    ).catch(photoFailure('delete')),
  );

const FINAL_REFUSALS = [
  'Photo limit reached',
  'Unsupported file type',
  'File too large',
  'Empty file',
  'Only HTTPS URLs',
];

/** Sends the file through the service itself, for when no upload session can be had. */
export async function uploadMyPhoto(
  uri: string,
  mimeType = 'image/jpeg',
  accountScope?: string,
  isWithdrawn?: () => boolean,
): Promise<SavedPhoto> {
  const attempt = () =>
    changePhotos(async (account) => {
      if (isWithdrawn?.()) throw new WithdrawnUploadError();
      return askService(PHOTOS, {
        method: 'POST',
        body: await imageForm({ uri, mimeType, prefix: 'photo' }),
        totalTimeoutMs: 30_000,
        accountScope: account,
        failure: rawDetailOr('Photo upload failed'),
        read: savedPhoto,
      });
    }, accountScope);
  try {
    return await attempt();
  } catch (error) {
    const message = getErrorMessage(error);
    if (FINAL_REFUSALS.some((refusal) => message.includes(refusal))) throw error;
    console.warn('[uploadMyPhoto] first attempt failed, retrying:', message);
    return attempt().catch(photoFailure('upload'));
  }
}

export const deleteMyPhoto = (photoId: number): Promise<void> =>
  dedupeRequest(`photo ${photoId}`, 'DELETE', () =>
    changePhotos((accountScope) =>
      tellService(`${PHOTOS}/${photoId}`, {
        method: 'DELETE',
        accountScope,
        failure: rawDetailOr('Photo delete failed'),
      }),
    ).catch(photoFailure('delete')),
  );

/** Gives the photos in their new order. */
export const makeMyPhotoPrimary = (photoId: number): Promise<ProfilePhotoRecord[]> =>
  dedupeRequest(`photo ${photoId}`, 'POST', () =>
    changePhotos((accountScope) =>
      askService(`${PHOTOS}/${photoId}/primary`, {
        method: 'POST',
        accountScope,
        failure: rawDetailOr("We couldn't change your main photo. Please try again."),
        read: listOf(myPhoto),
      }),
    ).catch(photoFailure('update')),
  );

export const registerPhotoUrl = (url: string): Promise<SavedPhoto> =>
  changePhotos((accountScope) =>
    askService(`${PHOTOS}/url`, {
      method: 'POST',
      body: { url },
      accountScope,
      failure: rawDetailOr('Photo registration failed'),
      read: savedPhoto,
    }),
  ).catch(photoFailure('upload'));
