import { withMainPhoto, withPhotoAt, withPhotoBack } from '../../answers/photoList';
import { showAlert } from '../../device/alert';
import { removeQueuedProfilePhoto } from '../../media/photoQueue';
import { deletePhotoAtService } from '../../media/photoQueueDeletion';
import { isHostedProfilePhotoUrl } from '../../media/photoReferences';
import { makeMyPhotoPrimary } from '../../services/api/photoApi';
import { getErrorMessage } from '../../services/requests/errorText';
import { isAccountUnavailableError } from '../../services/session/accountErrors';
import { whileSameMember } from '../../services/session/sameMember';
import { startReplacing } from './newPhotos';
import { findRecord, type PhotoEditor, refreshPhotos } from './photoEditor';
import { isLastPhotoRemoveError } from './photoRules';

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
  const isSame = whileSameMember();
  const order = { isNewOrder: true };
  editor.list.change((photos) => withMainPhoto(photos, photo), order);
  try {
    const record = await findRecord(editor, photo);
    if (!record) throw new Error('This photo is no longer on your profile.');
    await editor.list.tell(() => makeMyPhotoPrimary(record.id));
  } catch (error) {
    if (!isSame()) return;
    editor.list.change((photos) => withPhotoAt(photos, photo, place), order);
    if (isAccountUnavailableError(error)) return;
    const usual = "We couldn't change your main photo. Please try again.";
    showAlert({ title: 'Main photo not changed', message: getErrorMessage(error) || usual });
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
  if (record) await deletePhotoAtService(record.id);
}

/** Goes at once, and comes back when it can't be removed: the member hears of it wherever they are. Never rejects. */
export async function removePhoto(editor: PhotoEditor, photo: string): Promise<void> {
  const { list, state, memory } = editor;
  const place = list.read().indexOf(photo);
  if (place < 0 || state.getState().crops) return;
  const isHosted = isHostedProfilePhotoUrl(photo);
  const isLast = state.getState().records.some(({ url, can_remove }) => url === photo && can_remove === false);
  if (isHosted && isLast) return explainLastPhoto(editor, photo);

  const isSame = whileSameMember();
  // Told from the first moment: no answer of before may bring the photo back. An upload waits for no turn: it would end.
  const removal = isHosted ? list.tell(() => deleteHosted(editor, photo)) : removeQueuedProfilePhoto(photo);
  list.change((photos) => photos.filter((other) => other !== photo));
  try {
    await removal;
    if (isHosted) void refreshPhotos(editor);
  } catch (error) {
    if (!isSame()) return;
    list.change((photos) => withPhotoBack(photos, photo, place), { isNewOrder: true });
    if (isAccountUnavailableError(error)) return;
    // It may be gone all the same, or have become the last one.
    if (isHosted) void refreshPhotos(editor);
    const message = getErrorMessage(error);
    if (memory.isOpen && isHosted && isLastPhotoRemoveError(message)) return explainLastPhoto(editor, photo);
    const usual = isHosted
      ? 'Failed to delete photo. Please try again.'
      : 'Failed to remove the queued photo. Please try again.';
    showAlert({ title: memory.isOpen ? 'Delete failed' : 'Photo not removed', message: message || usual });
  }
}
