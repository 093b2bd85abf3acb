import { showAlert } from '../device/alert';
import { keyValueStore } from '../device/keyValueStore';
import { openAppSettings } from '../device/links';
import { parseJson } from '../device/localStore';
import { launchPhotoLibrary, takeInterruptedPhotoPick } from '../device/photoLibrary';
import type { PickedAsset, PickerOptions, PickerResult } from '../device/photoLibraryTypes';
import { isJsonRecord } from '../services/jsonRecord';
import { getCurrentAuthSessionScope } from '../services/session/authScope';

export const IMAGE_ONLY_MEDIA_TYPES = ['images'] as const;

export interface PickedImageSplit {
  imageAssets: PickedAsset[];
  /** How many picked assets are no images. */
  rejectedCount: number;
}

/** The entry that tells who is choosing photos and what for, until the picker has answered. */
const OPEN_PICK_KEY = 'livoza_open_photo_pick';

const currentAccount = (): string => getCurrentAuthSessionScope()?.accountKey ?? '';

/**
 * Opens the phone's photo library; null when it can't be opened, which the member has then been told. The purpose names
 * what the photos are for, such as one chat, to `takeInterruptedPick`.
 */
export async function launchImageLibraryWithFallback(
  options: PickerOptions,
  purpose = '',
): Promise<PickerResult | null> {
  const openPick = JSON.stringify({ purpose, account: currentAccount() });
  await keyValueStore.setItem(OPEN_PICK_KEY, openPick).catch(() => {});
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
  } finally {
    keyValueStore.removeItem(OPEN_PICK_KEY).catch(() => {});
  }
}

/**
 * What the member chose for this purpose while Android ended the app behind the picker. A screen that offers the picker
 * asks for it when it opens.
 */
export async function takeInterruptedPick(purpose: string): Promise<PickerResult | null> {
  const openPick = parseJson(await keyValueStore.getItem(OPEN_PICK_KEY).catch(() => null));
  if (!isJsonRecord(openPick) || openPick.purpose !== purpose || openPick.account !== currentAccount()) return null;
  await keyValueStore.removeItem(OPEN_PICK_KEY).catch(() => {});
  return takeInterruptedPhotoPick().catch(() => null);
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

/** The images of a pick, `most` of them; of videos the member is told that they can't be used. */
function imagesOf(result: PickerResult | null, most: number): PickedAsset[] {
  if (!result || result.canceled || result.assets.length === 0) return [];
  const { imageAssets, rejectedCount } = splitPickedImageAssets(result.assets);
  if (imageAssets.length === 0) {
    const wanted = most === 1 ? 'a photo' : 'photos only';
    showAlert({ title: 'Photos only', message: `Videos aren't supported here. Please choose ${wanted}.` });
  } else if (rejectedCount > 0) {
    const were = rejectedCount === 1 ? ' was' : 's were';
    showAlert({ title: 'Photos only', message: `${rejectedCount} video${were} skipped. Please choose photos only.` });
  }
  return imageAssets.slice(0, most);
}

/** Lets the member choose photos that are still to be cropped. */
export async function pickImages(most: number, purpose: string): Promise<PickedAsset[]> {
  if (most === 0) return [];
  const several = most > 1 && { allowsMultipleSelection: true, selectionLimit: most };
  const options = { mediaTypes: IMAGE_ONLY_MEDIA_TYPES, quality: 0.8, allowsEditing: false, ...several };
  return imagesOf(await launchImageLibraryWithFallback(options, purpose), most);
}

/** What was chosen while the phone ended the app behind its library. */
export const takeInterruptedImages = async (most: number, purpose: string): Promise<PickedAsset[]> =>
  imagesOf(await takeInterruptedPick(purpose), most);
