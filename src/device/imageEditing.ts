import { Image, type ImageRef } from 'expo-image';
import { FlipType, ImageManipulator, type ImageManipulatorContext, SaveFormat } from 'expo-image-manipulator';
import type { EditedImage, ImageChange, ImageOutput } from './imageEditingTypes';
import { requireWholePicture } from './savedPicture';

/** Applies the changes in order and writes the result to a new file; rejects when the file is no image. */
export async function editImage(
  uri: string,
  changes: readonly ImageChange[],
  output: ImageOutput,
): Promise<EditedImage> {
  // Full-size bitmaps: a cheap phone can't wait for the garbage collector.
  const held: { release(): void }[] = [];
  const hold = <Held extends { release(): void }>(one: Held): Held => {
    held.unshift(one);
    return one;
  };
  try {
    const [first] = changes;
    const size = first?.kind === 'fitWithin' ? { maxWidth: first.side, maxHeight: first.side } : null;
    const context = hold(size ? manipulateBitmap(hold(await Image.loadAsync(uri, size)), uri) : manipulate(uri));
    for (const change of changes) {
      if (change.kind === 'fitWithin') continue;
      if (change.kind === 'resize') context.resize({ width: change.width, height: change.height });
      else if (change.kind === 'crop') context.crop(change);
      else context.flip(FlipType.Horizontal);
    }
    const image = hold(await context.renderAsync());
    const saved = await image.saveAsync({
      format: output.format === 'png' ? SaveFormat.PNG : SaveFormat.JPEG,
      compress: output.quality,
    });
    await requireWholePicture(saved.uri, output.format);
    return { uri: saved.uri, width: saved.width, height: saved.height };
  } finally {
    for (const one of held) one.release();
  }
}

const manipulate = (source: string | ImageRef): ImageManipulatorContext => ImageManipulator.manipulate(source);

/** An animated image has no bitmap; read by its address, it gives its first picture. */
function manipulateBitmap(read: ImageRef, uri: string): ImageManipulatorContext {
  try {
    return manipulate(read);
  } catch {
    return manipulate(uri);
  }
}
