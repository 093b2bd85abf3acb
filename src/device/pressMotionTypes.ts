import type { RefObject } from 'react';
import type { View } from 'react-native';

export interface PressMotionProps {
  /** Without a transform of its own: the motion would take its place. */
  view: RefObject<View | null>;
  /** To which the view moves. */
  scale: number;
  spring: { damping: number; stiffness: number; mass: number };
}
