import * as ImagePicker from 'expo-image-picker';
import type { PickerOptions, PickerResult } from './photoLibraryTypes';

/** Opens the phone's photo picker; rejects when it can't be opened. */
export async function launchPhotoLibrary(options: PickerOptions): Promise<PickerResult> {
  return toResult(
    await ImagePicker.launchImageLibraryAsync({
      ...options,
      mediaTypes: [...options.mediaTypes],
      aspect: options.aspect && [...options.aspect],
    }),
  );
}

/** Android may end the app behind its picker; the choice then waits for the next start, and is given once. */
export async function takeInterruptedPhotoPick(): Promise<PickerResult | null> {
  const pending = await ImagePicker.getPendingResultAsync();
  return pending && 'assets' in pending ? toResult(pending) : null;
}

function toResult({ canceled, assets }: ImagePicker.ImagePickerResult): PickerResult {
  return {
    canceled,
    assets: (assets ?? []).map(({ uri, type, mimeType, width, height, fileName, fileSize }) => ({
      uri,
      type: type ?? undefined,
      mimeType,
      width,
      height,
      fileName: fileName ?? undefined,
      fileSize,
    })),
  };
}
