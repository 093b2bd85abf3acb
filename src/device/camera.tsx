/*
 * Puts expo-camera behind the shared camera types. The parent's `ref` doesn't get the camera view
 * itself but a small handle, whose `takePicture` reaches the view through a second, inner ref.
 */
import { Camera, CameraView } from 'expo-camera';
import { useImperativeHandle, useRef } from 'react';
import type { FrontCameraProps } from './cameraTypes';
import { type Permission, toPermission } from './permission';

export const getCameraPermission = async (): Promise<Permission> =>
  toPermission(await Camera.getCameraPermissionsAsync());
export const requestCameraPermission = async (): Promise<Permission> =>
  toPermission(await Camera.requestCameraPermissionsAsync());

/** The live picture of the front camera, mirrored as in a looking glass; the picture taken is not. */
export function FrontCamera({ ref, style, onReady, onError }: FrontCameraProps) {
  const camera = useRef<CameraView>(null);
  useImperativeHandle(ref, () => ({
    async takePicture(quality) {
      // Without a mounted view the optional call gives undefined, which the next line turns into a
      // rejection. The shutter data is left out of the result because only address and size are
      // passed on.
      const picture = await camera.current?.takePictureAsync({ quality, exif: false });
      if (!picture) throw new Error('The camera is not ready.');
      return { uri: picture.uri, width: picture.width, height: picture.height };
    },
  }));
  return (
    <CameraView
      ref={camera}
      facing="front"
      mirror={false}
      style={style}
      onCameraReady={onReady}
      onMountError={({ message }) => onError?.(message)}
    />
  );
}
