import { createStore, type StoreApi } from 'zustand/vanilla';
import { showAlert } from '../../device/alert';
import type { PickedAsset } from '../../device/photoLibraryTypes';
import { getCachedImage } from '../../media/imageCache';
import type { CroppedPhoto } from '../../media/photoCropping';
import { pickImages, takeInterruptedImages } from '../../media/photoPicking';
import {
  completeUploadedProfilePhoto,
  enqueueProfilePhoto,
  getProfilePhotoQueueSnapshot,
  removeQueuedProfilePhoto,
  subscribeProfilePhotoQueue,
} from '../../media/photoQueue';
import { isHostedProfilePhotoUrl, PROFILE_MAX_PHOTOS, type ProfilePhotoQueueItem } from '../../media/photoReferences';
import { uploadProfilePhotoNow } from '../../media/profilePhotoUpload';
import { saysOneOf } from '../../media/uploadFailures';
import { withMainPhoto, withPhotoAt, withPhotoBack } from '../../onboarding/photoList';
import { deleteMyPhoto, type MyPhoto, makeMyPhotoPrimary } from '../../services/api/photoApi';
import {
  getProfileStatusBundle,
  getProfileStatusBundleSnapshot,
  type ProfileStatusBundle,
} from '../../services/api/statusBundle';
import { getErrorMessage } from '../../services/requests/errorText';
import type { OwnPhotoList } from '../ownPhotoList';
import {
  isAlreadyRemovedPhotoError,
  isLastPhotoRemoveError,
  type ReplacementOutcome,
  replacementOutcome,
} from './photoRules';

const PURPOSE = 'profile photos';
const CHECK_EVERY_MS = 3_000;
const MOST_CHECKS = 20;
const OUTCOME_EVERY_MS = 2_500;
const MOST_OUTCOME_POLLS = 24;
const CHECK_AFTER_UPLOAD_MS = 1_500;

interface PhotoEditorState {
  queue: readonly ProfilePhotoQueueItem[];
  /** What the service says of the hosted photos. */
  records: readonly MyPhoto[];
  /** While a selfie waits to be compared with them. */
  isLocked: boolean;
  replacement: { url: string; phase: 'uploading' | 'checking' } | null;
  /** Picked, and still to be cropped: new photos, or one for the place of a hosted photo. */
  crops: { assets: readonly PickedAsset[]; replaces: MyPhoto | null } | null;
}

export interface PhotoEditor {
  state: StoreApi<PhotoEditorState>;
  list: OwnPhotoList;
  /** For what leads out of the editor. */
  openPrivacy: () => void;
  isOpen: boolean;
  checks: number;
  timer: ReturnType<typeof setTimeout> | undefined;
  /** Files whose hosted photo is being loaded. */
  loading: Set<string>;
  /** The first reference of a photo: its tile stays when the reference changes. */
  origins: Map<string, string>;
}

const isPending = (bundle: ProfileStatusBundle | null): boolean => bundle?.verification_status === 'pending';

export const openPhotoEditor = (list: OwnPhotoList, openPrivacy: () => void): PhotoEditor => ({
  state: createStore<PhotoEditorState>(() => ({
    queue: getProfilePhotoQueueSnapshot(),
    records: [],
    isLocked: isPending(getProfileStatusBundleSnapshot()),
    replacement: null,
    crops: null,
  })),
  list,
  openPrivacy,
  isOpen: false,
  checks: 0,
  timer: undefined,
  loading: new Set(),
  origins: new Map(),
});

/** Keeps the editor in step with uploads and checks, until the returned function is called. */
export function followPhotos(editor: PhotoEditor): () => void {
  const { state } = editor;
  editor.isOpen = true;
  const stop = subscribeProfilePhotoQueue((event, queue) => {
    state.setState({ queue });
    const isFull =
      event.type === 'status_changed' &&
      event.item.status === 'failed' &&
      saysOneOf(event.item.errorMessage, ['photo limit reached']);
    if (isFull) {
      removeQueuedProfilePhoto(event.item.localUri).catch(() => {});
      void refreshPhotos(editor);
    }
    takeUploads(editor);
  });
  state.setState({ queue: getProfilePhotoQueueSnapshot() });
  takeUploads(editor);
  getProfileStatusBundle().then(
    (bundle) => state.setState({ isLocked: isPending(bundle) }),
    () => {},
  );
  void refreshPhotos(editor).then(() => takeInterruptedPicks(editor));
  return () => {
    editor.isOpen = false;
    clearTimeout(editor.timer);
    stop();
  };
}

/** The file shows until its hosted photo has been loaded: the tile never goes blank. */
export const shownUri = (photo: string, queue: readonly ProfilePhotoQueueItem[]): string =>
  queue.find(({ remoteUrl }) => remoteUrl === photo)?.localUri ?? photo;

export const photoKey = ({ origins }: PhotoEditor, photo: string): string => origins.get(photo) ?? photo;

function takeUploads(editor: PhotoEditor): void {
  for (const { localUri, remoteUrl } of editor.state.getState().queue) {
    if (remoteUrl && !editor.loading.has(localUri)) void takeUpload(editor, localUri, remoteUrl);
  }
}

async function takeUpload(editor: PhotoEditor, localUri: string, remoteUrl: string): Promise<void> {
  editor.loading.add(localUri);
  editor.origins.set(remoteUrl, photoKey(editor, localUri));
  checkLater(editor, CHECK_AFTER_UPLOAD_MS);
  await getCachedImage(remoteUrl);
  // The profile lists the hosted address since the upload ended, unless the member took the photo out.
  if (!editor.list.read().includes(localUri)) await completeUploadedProfilePhoto(localUri).catch(() => {});
  editor.loading.delete(localUri);
}

/** Never rejects: what is known stays. */
async function refreshPhotos(editor: PhotoEditor): Promise<readonly MyPhoto[]> {
  const records = await editor.list.refresh().catch(() => null);
  if (records && editor.isOpen) takeRecords(editor, records);
  return records ?? editor.state.getState().records;
}

function takeRecords(editor: PhotoEditor, records: readonly MyPhoto[]): void {
  editor.state.setState({ records });
  const isBeingChecked = records.some(
    ({ moderation_status, replacement }) => moderation_status === 'processing' || replacement?.status === 'checking',
  );
  if (!isBeingChecked) editor.checks = 0;
  else if (editor.checks < MOST_CHECKS) {
    editor.checks += 1;
    checkLater(editor, CHECK_EVERY_MS);
  }
}

function checkLater(editor: PhotoEditor, delay: number): void {
  clearTimeout(editor.timer);
  if (editor.isOpen) editor.timer = setTimeout(() => void refreshPhotos(editor), delay);
}

async function findRecord(editor: PhotoEditor, photo: string): Promise<MyPhoto | undefined> {
  const isIt = ({ url }: MyPhoto) => url === photo;
  return editor.state.getState().records.find(isIt) ?? (await refreshPhotos(editor)).find(isIt);
}

const freePlaces = ({ list }: PhotoEditor): number => Math.max(0, PROFILE_MAX_PHOTOS - list.read().length);

function startCropping(editor: PhotoEditor, assets: readonly PickedAsset[], replaces: MyPhoto | null): void {
  if (assets.length > 0 && editor.isOpen) editor.state.setState({ crops: { assets, replaces } });
}

export async function addPhotos(editor: PhotoEditor): Promise<void> {
  if (editor.state.getState().crops) return;
  startCropping(editor, await pickImages(freePlaces(editor), PURPOSE), null);
}

const purposeOf = ({ id }: MyPhoto): string => `in place of photo ${id}`;

/** Android may end the app behind its photo library. */
async function takeInterruptedPicks(editor: PhotoEditor): Promise<void> {
  startCropping(editor, await takeInterruptedImages(freePlaces(editor), PURPOSE), null);
  for (const record of editor.state.getState().records) {
    startCropping(editor, await takeInterruptedImages(1, purposeOf(record)), record);
  }
}

export const endCropping = ({ state }: PhotoEditor): void => state.setState({ crops: null });

/** Rejects when the phone can't keep the photo. */
export async function takeCroppedPhoto(editor: PhotoEditor, photo: CroppedPhoto): Promise<void> {
  const replaces = editor.state.getState().crops?.replaces;
  if (replaces) {
    void replaceWith(editor, replaces, photo);
    return;
  }
  if (freePlaces(editor) === 0) throw new Error(`You already have ${PROFILE_MAX_PHOTOS} photos.`);
  const { localUri } = await enqueueProfilePhoto(photo.uri, photo.mimeType);
  editor.list.change((photos) => [...photos, localUri]);
}

export async function startReplacing(editor: PhotoEditor, photo: string): Promise<void> {
  const { isLocked, replacement } = editor.state.getState();
  if (isLocked || replacement || !isHostedProfilePhotoUrl(photo)) return;
  const record = await findRecord(editor, photo);
  if (!editor.isOpen) return;
  if (!record) {
    showAlert({
      title: 'Photo not found',
      message: 'This photo is no longer on your profile. Pull to refresh and try again.',
    });
    return;
  }
  startCropping(editor, await pickImages(1, purposeOf(record)), record);
}

const OUTCOME_ALERTS: Partial<Record<ReplacementOutcome, { title: string; message: string }>> = {
  not_used: {
    title: "We couldn't use that photo",
    message: 'Your current photo stays on your profile. Choose a bright photo where your face is clearly visible.',
  },
  in_review: {
    title: 'Your new photo is being reviewed',
    message: 'Your current photo stays on your profile until the new one is approved.',
  },
};

async function replaceWith(editor: PhotoEditor, old: MyPhoto, { uri, mimeType }: CroppedPhoto): Promise<void> {
  const { state } = editor;
  state.setState({ replacement: { url: old.url, phase: 'uploading' } });
  try {
    const sent = await uploadProfilePhotoNow(uri, mimeType, { replacesPhotoId: old.id });
    if (!editor.isOpen) return;
    state.setState({ replacement: { url: old.url, phase: 'checking' } });
    editor.origins.set(sent.url, photoKey(editor, old.url));
    const outcome = await waitForOutcome(editor, old.id, sent.id);
    if (!editor.isOpen) return;
    const alert = OUTCOME_ALERTS[outcome];
    if (alert) showAlert(alert);
    if (outcome === 'checking') void refreshPhotos(editor);
  } catch (error) {
    if (!editor.isOpen) return;
    const usual = "We couldn't upload that photo. Your current photo stays. Please try again.";
    showAlert({ title: 'Photo not replaced', message: getErrorMessage(error) || usual });
  } finally {
    state.setState({ replacement: null });
  }
}

async function waitForOutcome(editor: PhotoEditor, oldId: number, newId: number): Promise<ReplacementOutcome> {
  for (let poll = 0; poll < MOST_OUTCOME_POLLS; poll += 1) {
    await new Promise((resolve) => setTimeout(resolve, OUTCOME_EVERY_MS));
    if (!editor.isOpen) return 'checking';
    // The list follows by itself: the new photo stands where the service has put it.
    const records = await editor.list.refresh().catch(() => null);
    const outcome = records ? replacementOutcome(records, oldId, newId) : 'checking';
    if (records && editor.isOpen) takeRecords(editor, records);
    if (outcome !== 'checking') return outcome;
  }
  return 'checking';
}

/** Puts a photo in another place, counted from 0. */
export function movePhoto({ list }: PhotoEditor, photo: string, place: number): void {
  if (list.read().indexOf(photo) === place) return;
  list.change((photos) => withPhotoAt(photos, photo, place), { isNewOrder: true });
  void list.sendOrder();
}

/** Moves at once, and back when the service doesn't take it. Never rejects. */
export async function makeMainPhoto(editor: PhotoEditor, photo: string): Promise<void> {
  const place = editor.list.read().indexOf(photo);
  if (place <= 0 || !isHostedProfilePhotoUrl(photo)) return;
  const order = { isNewOrder: true };
  editor.list.change((photos) => withMainPhoto(photos, photo), order);
  try {
    const record = await findRecord(editor, photo);
    if (!record) throw new Error('This photo is no longer on your profile.');
    await editor.list.tell(() => makeMyPhotoPrimary(record.id));
  } catch (error) {
    editor.list.change((photos) => withPhotoAt(photos, photo, place), order);
    const usual = "We couldn't change your main photo. Please try again.";
    if (editor.isOpen) showAlert({ title: 'Main photo not changed', message: getErrorMessage(error) || usual });
  }
}

export function explainLastPhoto(editor: PhotoEditor, photo: string): void {
  showAlert({
    title: 'Your profile needs a photo',
    message: 'Replace this photo instead, or pause your profile to hide it from Discover. Pausing keeps your photos.',
    buttons: [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Pause profile', onPress: editor.openPrivacy },
      { text: 'Replace photo', onPress: () => void startReplacing(editor, photo) },
    ],
  });
}

async function deleteHosted(editor: PhotoEditor, photo: string): Promise<void> {
  const record = await findRecord(editor, photo);
  if (!record) return;
  await deleteMyPhoto(record.id).catch((error: unknown) => {
    if (!isAlreadyRemovedPhotoError(getErrorMessage(error))) throw error;
  });
}

/** Goes at once, and comes back to its place when it can't be removed. Never rejects. */
export async function removePhoto(editor: PhotoEditor, photo: string): Promise<void> {
  const { list, state } = editor;
  const place = list.read().indexOf(photo);
  if (place < 0 || state.getState().crops) return;
  const isHosted = isHostedProfilePhotoUrl(photo);
  const isLast = state.getState().records.some(({ url, can_remove }) => url === photo && can_remove === false);
  if (isHosted && isLast) return explainLastPhoto(editor, photo);

  const remove = isHosted ? () => deleteHosted(editor, photo) : () => removeQueuedProfilePhoto(photo);
  // Told from the first moment: no answer of before may bring the photo back.
  const removal = list.tell(remove);
  list.change((photos) => photos.filter((other) => other !== photo));
  try {
    await removal;
    if (isHosted) void refreshPhotos(editor);
  } catch (error) {
    list.change((photos) => withPhotoBack(photos, photo, place), { isNewOrder: true });
    if (!editor.isOpen) return;
    const message = getErrorMessage(error);
    if (isHosted && isLastPhotoRemoveError(message)) {
      void refreshPhotos(editor);
      return explainLastPhoto(editor, photo);
    }
    const usual = isHosted
      ? 'Failed to delete photo. Please try again.'
      : 'Failed to remove the queued photo. Please try again.';
    showAlert({ title: 'Delete failed', message: message || usual });
  }
}
