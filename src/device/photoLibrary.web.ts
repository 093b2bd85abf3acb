import { pickBrowserFiles } from './browserFileDialog';
import { writeCacheFile } from './files';
import type { PickedAsset, PickerOptions, PickerResult } from './photoLibraryTypes';
import { steering } from './steering';

/** The browser's file dialog; the picked files are copied into the cache folder, as the phone's picker does. */
export async function launchPhotoLibrary(options: PickerOptions): Promise<PickerResult> {
  if (steering.failures.photoLibrary) throw new Error('The photo library is not open to this app.');
  const picked = await pickBrowserFiles({ accept: 'image/*', multiple: options.allowsMultipleSelection ?? false });
  const limit = options.selectionLimit || picked.length;
  return { canceled: picked.length === 0, assets: await Promise.all(picked.slice(0, limit).map(toAsset)) };
}

export async function takeInterruptedPhotoPick(): Promise<PickerResult | null> {
  const assets = steering.interruptedPick;
  steering.interruptedPick = null;
  return assets && { canceled: false, assets };
}

async function toAsset(file: File): Promise<PickedAsset> {
  const extension = file.name.split('.').pop() ?? 'jpg';
  const size = await createImageBitmap(file).then(
    ({ width, height }) => ({ width, height }),
    // No picture, whatever its name says: the caller finds out as it would on the phone.
    () => ({}),
  );
  return {
    uri: await writeCacheFile('ImagePicker', extension, file),
    type: file.type.startsWith('video/') ? 'video' : 'image',
    mimeType: file.type || undefined,
    fileName: file.name,
    fileSize: file.size,
    ...size,
  };
}
