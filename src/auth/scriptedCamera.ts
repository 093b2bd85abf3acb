/** A camera that always has a picture, and the phone's question whether it may be used, for tests. */
import type { FrontCameraHandle } from '../device/cameraTypes';
import { files, writeCacheFile } from '../device/files.web';
import { steering } from '../device/steering.web';

/** The picture is written before it is taken: the browser's store doesn't follow a test's clock. */
export async function holdCamera(): Promise<FrontCameraHandle> {
  const uri = await writeCacheFile('Camera', 'jpg', new Blob(['face']));
  return { takePicture: async () => ({ uri, width: 3, height: 4 }) };
}

export const picturesLeft = (): string[] => files.list(`${files.directories.cache}Camera`);

export function answerCameraQuestion(status: 'granted' | 'denied'): void {
  steering.permissions.camera = { status, canAskAgain: false };
  document.body.innerHTML = '';
}

export const shownAlerts = (): (string | null)[] =>
  [...document.querySelectorAll('dialog')].map((dialog) => dialog.getAttribute('aria-label'));
