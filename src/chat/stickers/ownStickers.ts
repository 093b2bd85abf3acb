import { showAlert } from '../../device/alert';
import type { AlertButton } from '../../device/alertTypes';
import type { PickerResult } from '../../device/photoLibraryTypes';
import {
  IMAGE_ONLY_MEDIA_TYPES,
  launchImageLibraryWithFallback,
  splitPickedImageAssets,
  takeInterruptedPick,
} from '../../media/photoPicking';
import {
  deleteSticker,
  getStickers,
  makeSticker,
  type OwnSticker,
  offerSticker,
  type StickerState,
  setCachedStickers,
} from '../../services/api/stickers';
import { inTurn } from '../../services/inTurn';
import { whileSameMember } from '../../services/session/sameMember';
import { haptic } from '../../ui/haptic';

const PICK_PURPOSE = 'sticker';

const firstPicture = (picked: PickerResult | null): string | undefined =>
  picked?.canceled === false ? splitPickedImageAssets(picked.assets).imageAssets[0]?.uri : undefined;

export const chooseStickerPicture = async (): Promise<string | undefined> =>
  firstPicture(
    await launchImageLibraryWithFallback(
      { mediaTypes: IMAGE_ONLY_MEDIA_TYPES, allowsEditing: false, quality: 0.9 },
      PICK_PURPOSE,
    ),
  );

/** The picture that was chosen while the phone ended the app behind its library. */
export const takeInterruptedStickerPicture = async (): Promise<string | undefined> =>
  firstPicture(await takeInterruptedPick(PICK_PURPOSE));

export async function makeOwnSticker(pictureUri: string): Promise<void> {
  const isMade = await change(() => makeSticker(pictureUri), "We couldn't make that sticker.");
  if (isMade) haptic.success();
}

/** One after another: each answer holds all stickers, and an older one must not come last. */
async function change(ask: () => Promise<StickerState>, failure: string): Promise<boolean> {
  const isSame = whileSameMember();
  try {
    const state = await inTurn('own-stickers', ask);
    if (!isSame()) return false;
    setCachedStickers(state);
    return true;
  } catch (error) {
    if (!isSame()) return false;
    showAlert({ title: 'Sticker', message: (error instanceof Error && error.message) || failure });
    // It may have been done, and its answer alone was lost.
    getStickers(true).catch(() => {});
    return false;
  }
}

const PRIVATE = 'Only you can send this sticker. Offer it to everyone and our team will look at it first.';

function describe({ offer_status, review_message }: OwnSticker): string {
  switch (offer_status) {
    case 'offered':
      return 'You offered this sticker to everyone. Our team is looking at it.';
    case 'approved':
      return "Everyone can send this sticker now: it's in the Community pack.";
    case 'rejected':
      return review_message || "It wasn't added for everyone.";
    default:
      return PRIVATE;
  }
}

export function openOwnStickerMenu(sticker: OwnSticker): void {
  const failure = "That didn't work. Try again.";
  const offer: AlertButton = {
    text: 'Offer to everyone',
    onPress: () => void change(() => offerSticker(sticker.id), failure),
  };
  showAlert({
    title: 'Your sticker',
    message: describe(sticker),
    buttons: [
      ...(sticker.offer_status ? [] : [offer]),
      {
        text: 'Delete',
        style: 'destructive',
        onPress: () => void change(() => deleteSticker(sticker.id), failure),
      },
      { text: 'Cancel', style: 'cancel' },
    ],
    cancelable: true,
  });
}
