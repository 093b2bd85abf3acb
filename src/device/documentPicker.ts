import { requireOptionalNativeModule } from 'expo';
import type { PickedDocument } from './documentPickerTypes';

export const documentPickerAvailable = requireOptionalNativeModule('ExpoDocumentPicker') !== null;

/** Null when the member picked nothing. */
export async function pickDocument(mimeTypes: readonly string[]): Promise<PickedDocument | null> {
  const picker = require('expo-document-picker') as typeof import('expo-document-picker');
  const { assets } = await picker.getDocumentAsync({ type: [...mimeTypes], copyToCacheDirectory: true });
  const file = assets?.[0];
  return file ? { uri: file.uri, name: file.name, mimeType: file.mimeType ?? null, size: file.size ?? null } : null;
}
