/**
 * Describes what goes into the photo picker and what comes out, in a form shared by the phone and
 * the browser.
 */
export interface PickedAsset {
  uri: string;
  type?: 'image' | 'video' | 'livePhoto' | 'pairedVideo';
  mimeType?: string;
  width?: number;
  height?: number;
  fileName?: string;
  fileSize?: number;
}

export interface PickerOptions {
  mediaTypes: readonly 'images'[];
  /** 0 to 1. */
  quality: number;
  allowsMultipleSelection?: boolean;
  /** 0: no limit. */
  selectionLimit?: number;
  allowsEditing?: boolean;
  aspect?: readonly [number, number];
}

/**
 * `assets` is a list even after a cancelled pick, and then empty, so callers can loop without a
 * check.
 */
export interface PickerResult {
  canceled: boolean;
  assets: PickedAsset[];
}
