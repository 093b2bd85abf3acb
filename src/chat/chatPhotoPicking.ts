import { showAlert } from '../device/alert';
import type { PickedAsset, PickerResult } from '../device/photoLibraryTypes';
import {
  IMAGE_ONLY_MEDIA_TYPES,
  launchImageLibraryWithFallback,
  splitPickedImageAssets,
  takeInterruptedPick,
} from '../media/photoPicking';

const purposeOf = (matchId: number): string => `chat:${matchId}`;

function firstPhoto(result: PickerResult | null): PickedAsset | null {
  if (!result || result.canceled || result.assets.length === 0) return null;
  const [photo] = splitPickedImageAssets(result.assets).imageAssets;
  if (photo) return photo;
  showAlert({ title: 'Photos only', message: "Videos aren't supported in chat. Please choose a photo." });
  return null;
}

export const pickChatPhoto = async (matchId: number): Promise<PickedAsset | null> =>
  firstPhoto(
    await launchImageLibraryWithFallback(
      { mediaTypes: IMAGE_ONLY_MEDIA_TYPES, allowsEditing: false, quality: 0.8 },
      purposeOf(matchId),
    ),
  );

/** The photo that was chosen while the phone ended the app behind its library. */
export const takeInterruptedChatPhoto = async (matchId: number): Promise<PickedAsset | null> =>
  firstPhoto(await takeInterruptedPick(purposeOf(matchId)));
