import { pickBrowserFiles } from './browserFileDialog';
import type { PickedDocument } from './documentPickerTypes';
import { writeCacheFile } from './files';

export const documentPickerAvailable = true;

/** Copied into the cache folder, as the phone's picker does. */
export async function pickDocument(mimeTypes: readonly string[]): Promise<PickedDocument | null> {
  const [file] = await pickBrowserFiles({ accept: mimeTypes.join(','), multiple: false });
  if (!file) return null;
  const uri = await writeCacheFile('DocumentPicker', file.name.split('.').pop() ?? 'bin', file);
  return { uri, name: file.name, mimeType: file.type || null, size: file.size };
}
