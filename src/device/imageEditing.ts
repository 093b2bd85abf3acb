import { Image } from 'expo-image';
import { FlipType, ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import type { EditedImage, ImageChange, ImageOutput } from './imageEditingTypes';

/** Applies the changes in order and writes the result to a new file; rejects when the file is no image. */
export async function editImage(
  uri: string,
  changes: readonly ImageChange[],
  output: ImageOutput,
): Promise<EditedImage> {
  const [first] = changes;
  const limit = first?.kind === 'fitWithin' ? first.side : null;
  const read = limit ? await Image.loadAsync(uri, { maxWidth: limit, maxHeight: limit }) : null;
  const context = ImageManipulator.manipulate(read ?? uri);
  for (const change of changes) {
    if (change.kind === 'fitWithin') continue;
    if (change.kind === 'resize') context.resize({ width: change.width, height: change.height });
    else if (change.kind === 'crop') context.crop(change);
    else context.flip(FlipType.Horizontal);
  }
  const image = await context.renderAsync();
  try {
    const saved = await image.saveAsync({
      format: output.format === 'png' ? SaveFormat.PNG : SaveFormat.JPEG,
      compress: output.quality,
    });
    return { uri: saved.uri, width: saved.width, height: saved.height };
  } finally {
    // Full-size bitmaps: a cheap phone can't wait for the garbage collector.
    image.release();
    context.release();
    read?.release();
  }
}
