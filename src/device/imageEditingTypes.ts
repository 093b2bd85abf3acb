/** Four times what a profile photo needs; a photo of 50 megapixels would take 200 MB of memory. */
export const LARGEST_SIDE = 4096;

export type ImageChange =
  /** Makes a larger image smaller while it is read, so that a cheap phone can hold it. Only as the first change. */
  | { kind: 'fitWithin'; side: number }
  /** A missing side follows the other. */
  | { kind: 'resize'; width?: number; height?: number }
  | { kind: 'crop'; originX: number; originY: number; width: number; height: number }
  | { kind: 'flipHorizontally' };

export interface ImageOutput {
  format: 'jpeg' | 'png';
  /** 0 to 1. */
  quality: number;
}

export interface EditedImage {
  /** A new file in the cache folder. */
  uri: string;
  width: number;
  height: number;
}
