/*
 * Picks one document through the browser's file dialog; its bytes are stored only when `copy` is
 * called, as a new cache file.
 */
import { pickBrowserFiles } from './browserFileDialog';
import type { PickedDocument } from './documentPickerTypes';
import { writeCacheFile } from './files';

export const documentPickerAvailable = true;

export async function pickDocument(mimeTypes: readonly string[]): Promise<PickedDocument | null> {
  const [file] = await pickBrowserFiles({ accept: mimeTypes.join(','), multiple: false });
  if (!file) return null;
  const { name, type, size } = file;
  const copy = () => writeCacheFile('documents', name.split('.').pop() ?? 'bin', file);
  // The browser gives an empty type for a file it doesn't recognise.
  return { name, mimeType: type || null, size, copy };
}
