import { showAlert } from '../../device/alert';
import { discardFile } from '../../device/discardFile';
import type { PickedAsset } from '../../device/photoLibraryTypes';
import type { CroppedPhoto } from '../../media/photoCropping';
import { pickImages, takeInterruptedImages } from '../../media/photoPicking';
import { enqueueCroppedPhoto } from '../../media/photoQueue';
import { isHostedProfilePhotoUrl, PROFILE_MAX_PHOTOS } from '../../media/photoReferences';
import { uploadProfilePhotoNow } from '../../media/profilePhotoUpload';
import type { ProfilePhotoRecord } from '../../services/api/photoApi';
import { pause } from '../../services/pause';
import { getErrorMessage } from '../../services/requests/errorText';
import { isAccountUnavailableError } from '../../services/session/accountErrors';
import { whileSameMember } from '../../services/session/sameMember';
import { findRecord, type PhotoEditor, photoKey, refreshPhotos, takeRecords } from './photoEditor';
import { type ReplacementOutcome, replacementOutcome } from './photoRules';

const PURPOSE = 'profile photos';
const OUTCOME_EVERY_MS = 2_500;
const MOST_OUTCOME_POLLS = 24;

const freePlaces = ({ list }: PhotoEditor): number => Math.max(0, PROFILE_MAX_PHOTOS - list.read().length);

function startCropping(editor: PhotoEditor, assets: readonly PickedAsset[], replaces: ProfilePhotoRecord | null): void {
  if (assets.length > 0 && editor.memory.isOpen) editor.state.setState({ crops: { assets, replaces } });
}

export async function addPhotos(editor: PhotoEditor): Promise<void> {
  if (editor.state.getState().crops) return;
  startCropping(editor, await pickImages(freePlaces(editor), PURPOSE), null);
}

const purposeOf = ({ id }: ProfilePhotoRecord): string => `in place of photo ${id}`;

/** Android may end the app behind its photo library. */
export async function takeInterruptedPicks(editor: PhotoEditor): Promise<void> {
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
  const localUri = await enqueueCroppedPhoto(photo);
  editor.list.change((photos) => [...photos, localUri]);
}

/** Also when the editor was left meanwhile: the old photo is still public. */
function tellNotReplaced(error: unknown): void {
  if (isAccountUnavailableError(error)) return;
  const usual = "We couldn't upload that photo. Your current photo stays. Please try again.";
  showAlert({ title: 'Photo not replaced', message: getErrorMessage(error) || usual });
}

export async function startReplacing(editor: PhotoEditor, photo: string): Promise<void> {
  const { isLocked, replacement } = editor.state.getState();
  if (isLocked || replacement || !isHostedProfilePhotoUrl(photo)) return;
  const isSame = whileSameMember();
  let record: ProfilePhotoRecord | undefined;
  try {
    record = await findRecord(editor, photo);
  } catch (error) {
    if (isSame()) tellNotReplaced(error);
    return;
  }
  if (!editor.memory.isOpen) return;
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

async function replaceWith(
  editor: PhotoEditor,
  old: ProfilePhotoRecord,
  { uri, mimeType }: CroppedPhoto,
): Promise<void> {
  const { state } = editor;
  const isSame = whileSameMember();
  state.setState({ replacement: { url: old.url, phase: 'uploading' } });
  try {
    const sent = await uploadProfilePhotoNow(uri, mimeType, { replacesPhotoId: old.id });
    if (!editor.memory.isOpen) return;
    state.setState({ replacement: { url: old.url, phase: 'checking' } });
    editor.memory.origins.set(sent.url, photoKey(editor, old.url));
    const outcome = await waitForOutcome(editor, old.id, sent.id);
    if (!editor.memory.isOpen) return;
    const alert = OUTCOME_ALERTS[outcome];
    if (alert) showAlert(alert);
    if (outcome === 'checking') void refreshPhotos(editor);
  } catch (error) {
    if (isSame()) tellNotReplaced(error);
  } finally {
    discardFile(uri);
    state.setState({ replacement: null });
  }
}

async function waitForOutcome(editor: PhotoEditor, oldId: number, newId: number): Promise<ReplacementOutcome> {
  for (let poll = 0; poll < MOST_OUTCOME_POLLS; poll += 1) {
    await pause(OUTCOME_EVERY_MS);
    if (!editor.memory.isOpen) return 'checking';
    // The list follows by itself: the new photo stands where the service has put it.
    const records = await editor.list.refresh().catch(() => null);
    const outcome = records ? replacementOutcome(records, oldId, newId) : 'checking';
    if (records && editor.memory.isOpen) takeRecords(editor, records);
    if (outcome !== 'checking') return outcome;
  }
  return 'checking';
}
