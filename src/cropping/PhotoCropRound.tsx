import { useRef, useState } from 'react';
import { showAlert } from '../device/alert';
import type { PickedAsset } from '../device/photoLibraryTypes';
import type { CroppedPhoto } from '../media/photoCropping';
import { getErrorMessage } from '../services/requests/errorText';
import { ProfilePhotoCropper } from './ProfilePhotoCropper';

interface PhotoCropRoundProps {
  assets: readonly PickedAsset[];
  /** The next photo waits until this one is kept. */
  onPhoto: (photo: CroppedPhoto) => Promise<void>;
  onEnd: () => void;
}

function tellFailures(failures: readonly string[]): void {
  const [first = ''] = failures;
  if (failures.length === 1) showAlert({ title: 'Photo upload failed', message: first });
  if (failures.length > 1) {
    const message = `${failures.length} photo(s) could not be queued. ${first}`;
    showAlert({ title: "Some photos couldn't be queued", message });
  }
}

/** Takes the picked photos through the cropper, one after the other. */
export function PhotoCropRound({ assets, onPhoto, onEnd }: PhotoCropRoundProps) {
  const [index, setIndex] = useState(0);
  const failures = useRef<string[]>([]);
  const asset = assets[index];
  if (!asset) return null;

  const advance = () => {
    if (index + 1 < assets.length) return setIndex(index + 1);
    onEnd();
    tellFailures(failures.current);
  };
  return (
    <ProfilePhotoCropper
      asset={asset}
      queueIndex={index}
      queueTotal={assets.length}
      onCancel={advance}
      onDone={async (photo) => {
        await onPhoto(photo).catch((error: unknown) => {
          failures.current.push(getErrorMessage(error) || "We couldn't queue one of the selected photos.");
        });
        advance();
      }}
    />
  );
}
