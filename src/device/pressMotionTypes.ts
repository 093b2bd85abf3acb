import type { RefObject } from 'react';
import type { View } from 'react-native';

export interface PressMotionProps {
  view: RefObject<View | null>;
  isPressed: boolean;
  /** The view's opacity at rest. */
  opacity: number;
  pressedOpacity: number;
  pressedScale: number;
  /** None: the look changes at once. */
  spring: { damping: number; stiffness: number; mass: number } | null;
}
