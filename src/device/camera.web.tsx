/*
 * Shows the browser's front camera in a mirrored video element and takes a picture by drawing its
 * current frame on a canvas. The effect opens one stream per mount and stops it on unmount;
 * `takePicture` reads the same element and leaves a JPEG in the cache folder. Permission answers
 * come from `steering`, apart from what the browser itself asks.
 */
import { useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';
import { View } from 'react-native';
import type { FrontCameraProps } from './cameraTypes';
import { writeCacheFile } from './files';
import type { Permission } from './permission';
import { getPermission, requestPermission } from './steering';

export const getCameraPermission = (): Promise<Permission> => getPermission('camera');
export const requestCameraPermission = (): Promise<Permission> => requestPermission('camera');

export function FrontCamera({ ref, style, onReady, onError }: FrontCameraProps) {
  const video = useRef<HTMLVideoElement>(null);
  // No reason to open the camera anew when only the handler is.
  const fail = useEffectEvent((message: string) => onError?.(message));

  useEffect(() => {
    let stream: MediaStream | null = null;
    let closed = false;
    navigator.mediaDevices
      .getUserMedia({ video: { facingMode: 'user' } })
      .then(async (opened) => {
        stream = opened;
        // The stream may arrive after the unmount, when the cleanup had nothing to stop yet.
        // Unless it is stopped here, the camera would stay on.
        if (closed || !video.current) return stopStream(opened);
        video.current.srcObject = opened;
        await video.current.play();
      })
      .catch((error: Error) => {
        // An error that comes after the unmount, such as a `play` that was cut short, concerns
        // nobody any more.
        if (!closed) fail(error.message);
      });
    return () => {
      closed = true;
      if (stream) stopStream(stream);
    };
  }, []);

  useImperativeHandle(ref, () => ({
    async takePicture(quality) {
      const source = video.current;
      // The width is 0 until the first picture data has come, so this catches a missing element
      // and a camera that is still starting.
      if (!source?.videoWidth) throw new Error('The camera is not ready.');
      const canvas = document.createElement('canvas');
      canvas.width = source.videoWidth;
      canvas.height = source.videoHeight;
      // The flip is only a style of the element and doesn't reach the canvas: the file is
      // unmirrored and has the stream's own size.
      canvas.getContext('2d')?.drawImage(source, 0, 0);
      const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality));
      if (!blob) throw new Error('The picture could not be written.');
      return { uri: await writeCacheFile('Camera', 'jpg', blob), width: canvas.width, height: canvas.height };
    },
  }));

  return (
    <View style={style}>
      <video ref={video} muted playsInline onPlaying={onReady} style={mirrored} />
    </View>
  );
}

const mirrored = { width: '100%', height: '100%', objectFit: 'cover', transform: 'scaleX(-1)' } as const;

function stopStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
