import { files } from './files';

/** Deletes a file that nothing names any more. What was done with it counts, whether or not the phone lets go of it. */
export function discardFile(uri: string): void {
  try {
    files.delete(uri);
  } catch {
    // It only takes up room.
  }
}
