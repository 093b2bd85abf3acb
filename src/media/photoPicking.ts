import { showAlert } from '../device/alert';
import { openAppSettings } from '../device/links';
import { launchPhotoLibrary } from '../device/photoLibrary';
import type { PickedAsset, PickerOptions, PickerResult } from '../device/photoLibraryTypes';

export const IMAGE_ONLY_MEDIA_TYPES = ['images'] as const;

export interface PickedImageSplit {
  imageAssets: PickedAsset[];
  /** How many picked assets are no images. */
  rejectedCount: number;
}

/** Opens the phone's photo library; null when it can't be opened, which the member has then been told. */
export async function launchImageLibraryWithFallback(options: PickerOptions): Promise<PickerResult | null> {
  try {
    return await launchPhotoLibrary(options);
  } catch {
    showAlert({
      title: "Couldn't open photo library",
      message:
        "Livoza couldn't open your photo library. If you previously denied photo access, re-enable it in Settings and try again.",
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Open Settings', onPress: () => void openAppSettings().catch(() => {}) },
      ],
    });
    return null;
  }
}

/** Some libraries hand over videos although only images were asked for. */
export function splitPickedImageAssets(assets: readonly PickedAsset[] | null | undefined): PickedImageSplit {
  const picked = Array.isArray(assets) ? (assets as readonly PickedAsset[]) : [];
  const imageAssets = picked.filter(isImage);
  return { imageAssets, rejectedCount: picked.length - imageAssets.length };
}

function isImage({ type, mimeType, uri }: Partial<PickedAsset>): boolean {
  if (type) return type === 'image' || type === 'livePhoto';
  const mime = mimeType?.trim().toLowerCase();
  return mime ? mime.startsWith('image/') : !/\.(mp4|mov|m4v|avi|mkv|webm|3gp)$/i.test(uri ?? '');
}
