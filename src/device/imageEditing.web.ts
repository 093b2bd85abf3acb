import { readFile, writeCacheFile } from './files';
import type { EditedImage, ImageChange, ImageOutput } from './imageEditingTypes';
import { requireWholePicture } from './savedPicture';
import { steering } from './steering';

export async function editImage(
  uri: string,
  changes: readonly ImageChange[],
  output: ImageOutput,
): Promise<EditedImage> {
  let picture: Picture = await createImageBitmap(readFile(uri));
  for (const change of changes) picture = changed(picture, change);
  const canvas = drawn(picture.width, picture.height, (context) => context.drawImage(picture, 0, 0));
  const type = output.format === 'png' ? 'image/png' : 'image/jpeg';
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, output.quality));
  if (!blob) throw new Error('The picture could not be written.');
  const extension = output.format === 'png' ? 'png' : 'jpg';
  const written = steering.failures.pictureWrites ? blob.slice(0, blob.size / 2) : blob;
  const saved = await writeCacheFile('ImageManipulator', extension, written);
  await requireWholePicture(saved, output.format);
  return {
    uri: saved,
    width: canvas.width,
    height: canvas.height,
  };
}

type Picture = CanvasImageSource & { width: number; height: number };

function changed(picture: Picture, change: ImageChange): HTMLCanvasElement {
  if (change.kind === 'crop') {
    const { originX, originY, width, height } = change;
    return drawn(width, height, (context) => context.drawImage(picture, -originX, -originY));
  }
  if (change.kind === 'flipHorizontally') {
    return drawn(picture.width, picture.height, (context) => {
      context.scale(-1, 1);
      context.drawImage(picture, -picture.width, 0);
    });
  }
  const ratio = picture.width / picture.height;
  if (change.kind === 'fitWithin') {
    const scale = Math.min(1, change.side / Math.max(picture.width, picture.height));
    return changed(picture, { kind: 'resize', width: picture.width * scale, height: picture.height * scale });
  }
  const width = change.width ?? (change.height ? change.height * ratio : picture.width);
  const height = change.height ?? width / ratio;
  return drawn(width, height, (context) =>
    context.drawImage(picture, 0, 0, context.canvas.width, context.canvas.height),
  );
}

function drawn(width: number, height: number, draw: (context: CanvasRenderingContext2D) => void): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width));
  canvas.height = Math.max(1, Math.round(height));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('The browser can draw no picture.');
  context.imageSmoothingQuality = 'high';
  draw(context);
  return canvas;
}
