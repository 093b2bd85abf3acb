import { getCachedImage } from '../../media/imageCache';
import { completeUploadedProfilePhoto, dropPhotoBeyondLimit } from '../../media/photoQueue';
import { getProfilePhotoQueueSnapshot, subscribeProfilePhotoQueue } from '../../media/photoQueueNews';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import { takeInterruptedPicks } from './newPhotos';
import { checkLater, isSelfiePending, type PhotoEditor, photoKey, refreshPhotos } from './photoEditor';

const CHECK_AFTER_UPLOAD_MS = 1_500;

/** Keeps the editor in step with uploads and checks, until the returned function is called. */
export function followPhotos(editor: PhotoEditor): () => void {
  const { state } = editor;
  editor.memory.isOpen = true;
  const stop = subscribeProfilePhotoQueue((event, queue) => {
    state.setState({ queue });
    if (dropPhotoBeyondLimit(event)) void refreshPhotos(editor);
    takeUploads(editor);
  });
  state.setState({ queue: getProfilePhotoQueueSnapshot() });
  takeUploads(editor);
  getProfileStatusBundle().then(
    (bundle) => state.setState({ isLocked: isSelfiePending(bundle) }),
    () => {},
  );
  void refreshPhotos(editor).then(() => takeInterruptedPicks(editor));
  return () => {
    editor.memory.isOpen = false;
    clearTimeout(editor.memory.timer);
    stop();
  };
}

function takeUploads(editor: PhotoEditor): void {
  for (const { localUri, remoteUrl } of editor.state.getState().queue) {
    if (remoteUrl && !editor.memory.loading.has(localUri)) void takeUpload(editor, localUri, remoteUrl);
  }
}

async function takeUpload(editor: PhotoEditor, localUri: string, remoteUrl: string): Promise<void> {
  editor.memory.loading.add(localUri);
  editor.memory.origins.set(remoteUrl, photoKey(editor, localUri));
  checkLater(editor, CHECK_AFTER_UPLOAD_MS);
  await getCachedImage(remoteUrl);
  // The profile lists the hosted address since the upload ended, unless the member took the photo out.
  if (!editor.list.read().includes(localUri)) await completeUploadedProfilePhoto(localUri).catch(() => {});
  editor.memory.loading.delete(localUri);
}
