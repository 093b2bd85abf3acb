import { showAlert } from '../device/alert';
import { getCameraPermission, requestCameraPermission } from '../device/camera';
import type { FrontCameraHandle, TakenPicture } from '../device/cameraTypes';
import { discardFile } from '../device/discardFile';
import { discardPreparedImage, type PreparedImage, prepareVerificationSelfie } from '../media/imageOptimiser';

interface CameraRefusal {
  title: string;
  message: string;
}

async function askForCamera(refusal: CameraRefusal): Promise<boolean> {
  const isGranted =
    (await getCameraPermission()).status === 'granted' || (await requestCameraPermission()).status === 'granted';
  if (!isGranted) showAlert(refusal);
  return isGranted;
}

let asking: Promise<boolean> | null = null;

/** Asks the member where the phone lets it, and says what the camera is needed for when it stays closed. */
export function allowCamera(refusal: CameraRefusal): Promise<boolean> {
  asking ??= askForCamera(refusal).finally(() => {
    asking = null;
  });
  return asking;
}

export const takeSelfiePicture = (camera: FrontCameraHandle): Promise<TakenPicture> => camera.takePicture(0.85);

/** Hands the picture over as the service wants it. Nothing of it stays on the phone. */
export async function sendSelfie<Reply>(
  { uri }: TakenPicture,
  send: (selfie: PreparedImage) => Promise<Reply>,
): Promise<Reply> {
  try {
    const selfie = await prepareVerificationSelfie(uri, { mirror: true, width: 1080 });
    return await send(selfie).finally(() => discardPreparedImage(selfie, uri));
  } finally {
    discardFile(uri);
  }
}
