import type { PickedAsset } from '../../../device/photoLibraryTypes';
import type { Wizard } from '../wizard';

export interface StepProps {
  wizard: Wizard;
  /** Photos were picked, and are to be cropped. */
  onCrop: (assets: PickedAsset[]) => void;
}
