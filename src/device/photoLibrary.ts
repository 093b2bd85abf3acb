import * as ImagePicker from 'expo-image-picker';
import type { PickerOptions, PickerResult } from './photoLibraryTypes';

/** Opens the phone's photo picker; rejects when it can't be opened. */
export async function launchPhotoLibrary(options: PickerOptions): Promise<PickerResult> {
  const { canceled, assets } = await ImagePicker.launchImageLibraryAsync({
    ...options,
    mediaTypes: [...options.mediaTypes],
    aspect: options.aspect && [...options.aspect],
  });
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
