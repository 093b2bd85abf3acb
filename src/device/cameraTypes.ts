import type { Ref } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export interface TakenPicture {
  uri: string;
  width: number;
  height: number;
}

export interface FrontCameraHandle {
  /** A JPEG file; `quality` from 0 to 1. Rejects when the camera isn't ready. */
  takePicture(quality: number): Promise<TakenPicture>;
}

export interface FrontCameraProps {
  ref?: Ref<FrontCameraHandle>;
  style?: StyleProp<ViewStyle>;
  onReady?: () => void;
  onError?: (message: string) => void;
}
