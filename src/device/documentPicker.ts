import { requireOptionalNativeModule } from 'expo';
import type { PickedDocument } from './documentPickerTypes';
import { files } from './files';

export const documentPickerAvailable = requireOptionalNativeModule('ExpoDocumentPicker') !== null;

const COPIES = `${files.directories.cache}documents/`;

let isTidy = false;

/** A copy that was in use when the system ended the app would stay for good. */
function makeRoomForCopies(): void {
  if (isTidy) return;
  isTidy = true;
  files.makeDirectory(COPIES);
  for (const left of files.list(COPIES)) files.delete(left);
}

async function copyToCache(uri: string): Promise<string> {
  makeRoomForCopies();
  const copy = `${COPIES}${Date.now()}`;
  try {
    await files.copy(uri, copy);
  } catch (error) {
    files.delete(copy);
    throw error;
  }
  return copy;
}

/** Null when the member picked nothing. */
export async function pickDocument(mimeTypes: readonly string[]): Promise<PickedDocument | null> {
  const picker = require('expo-document-picker') as typeof import('expo-document-picker');
  // The picker would copy on the phone's main thread: a file that first comes from the net would freeze the app.
  const { assets } = await picker.getDocumentAsync({ type: [...mimeTypes], copyToCacheDirectory: false });
  const file = assets?.[0];
  if (!file) return null;
  const { uri, name, mimeType = null, size = null } = file;
  return { name, mimeType, size, copy: () => copyToCache(uri) };
}
