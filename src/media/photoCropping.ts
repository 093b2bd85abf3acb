/*
 * Prepares a picked photo for the cropping screen and then cuts out the chosen part.
 * `preparePhoto` makes a JPEG with a known size, which `cutPhoto` needs to turn frame and offset
 * into pixels. Both write new files, and the prepared one stays until `discardPreparedPhoto` is
 * called.
 */
import { discardFile } from '../device/discardFile';
import { editImage } from '../device/imageEditing';
import { type ImageChange, LARGEST_SIDE } from '../device/imageEditingTypes';
import type { PickedAsset } from '../device/photoLibraryTypes';
import { computeCropRect, type Offset, outputWidth, type Size } from './cropGeometry';

export interface CroppedPhoto extends Size {
  uri: string;
  mimeType: 'image/jpeg';
}

/** A picked photo as a JPEG that every phone can draw and cut, with its size in pixels. */
export interface PreparedPhoto extends Size {
  uri: string;
}

export async function preparePhoto({ uri, width = 0, height = 0 }: PickedAsset): Promise<PreparedPhoto> {
  // A size that the picker leaves out counts as 0, so such a photo is not reduced here.
  const isHuge = Math.max(width, height) > LARGEST_SIDE;
  const changes: ImageChange[] = isHuge ? [{ kind: 'fitWithin', side: LARGEST_SIDE }] : [];
  const made = await editImage(uri, changes, { format: 'jpeg', quality: 1 });
  // The editor's measurements come first, since they belong to the new file.
  const size = [made, { width, height }].find((one) => isLength(one.width) && isLength(one.height));
  if (!size) throw new Error('The photo has no size.');
  return { uri: made.uri, width: size.width, height: size.height };
}

const isLength = (value: number): boolean => Number.isFinite(value) && value > 0;

export const discardPreparedPhoto = ({ uri }: PreparedPhoto): void => discardFile(uri);

/** Cuts out what the frame shows. */
export async function cutPhoto(photo: PreparedPhoto, frame: Size, offset: Offset): Promise<CroppedPhoto> {
  const rect = computeCropRect(photo, frame, offset);
  const width = outputWidth(rect.width);
  // The rectangle counts pixels of the prepared photo, so the cut has to come before the change of
  // size.
  const changes: ImageChange[] = [{ kind: 'crop', ...rect }];
  if (width < rect.width) changes.push({ kind: 'resize', width });
  const cut = await editImage(photo.uri, changes, { format: 'jpeg', quality: 0.92 });
  return { uri: cut.uri, mimeType: 'image/jpeg', width: cut.width, height: cut.height };
}
