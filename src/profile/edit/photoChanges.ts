import { withMainPhoto, withPhotoAt, withPhotoBack } from '../../answers/photoList';
import { showAlert } from '../../device/alert';
import { removeQueuedProfilePhoto } from '../../media/photoQueue';
import { isHostedProfilePhotoUrl } from '../../media/photoReferences';
import { deleteMyPhoto, makeMyPhotoPrimary } from '../../services/api/photoApi';
import { getErrorMessage } from '../../services/requests/errorText';
import { startReplacing } from './newPhotos';
import { findRecord, type PhotoEditor, refreshPhotos } from './photoEditor';
import { isAlreadyRemovedPhotoError, isLastPhotoRemoveError } from './photoRules';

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
    if (editor.memory.isOpen) showAlert({ title: 'Main photo not changed', message: getErrorMessage(error) || usual });
  }
}

function explainLastPhoto(editor: PhotoEditor, photo: string): void {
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
    if (!editor.memory.isOpen) return;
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
