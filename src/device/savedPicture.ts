import { discardFile } from './discardFile';
import { files } from './files';
import type { ImageOutput } from './imageEditingTypes';

const LAST_BYTES = { jpeg: [0xff, 0xd9], png: [0xae, 0x42, 0x60, 0x82] };

/** The phone had no room for the whole picture: a later try may succeed. */
export class CutOffPictureError extends Error {
  constructor() {
    super('There is not enough free space on your phone to prepare this photo.');
  }
}

/** An encoder that meets a full disk leaves half a picture and says that all went well. */
export async function requireWholePicture(uri: string, format: ImageOutput['format']): Promise<void> {
  const expected = LAST_BYTES[format];
  const end = files.size(uri) ? await files.readEnd(uri, expected.length) : [];
  if (expected.every((byte, index) => end[index] === byte)) return;
  discardFile(uri);
  throw new CutOffPictureError();
}
