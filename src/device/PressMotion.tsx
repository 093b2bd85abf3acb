import { useEffect, useLayoutEffect } from 'react';
import type { View } from 'react-native';
import {
  ReduceMotion,
  setNativeProps,
  useAnimatedReaction,
  useAnimatedRef,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated';
import type { PressMotionProps } from './pressMotionTypes';

/** Moves a view that isn't an animated one: those cost several times as much to draw, and most are never pressed. */
export function PressMotion({ view, isPressed, opacity, pressedOpacity, pressedScale, spring }: PressMotionProps) {
  const target = useAnimatedRef<View>();
  /** How far the view is pressed, from 0 at rest to 1 under the finger. */
  const press = useSharedValue(0);

  useLayoutEffect(() => {
    if (view.current) target(view.current);
  }, [view, target]);

  useEffect(() => {
    const end = isPressed ? 1 : 0;
    // Reanimated knows the setting for less motion only as it was when the app started.
    press.set(spring ? withSpring(end, { ...spring, reduceMotion: ReduceMotion.Never }) : end);
  }, [isPressed, spring, press]);

  useAnimatedReaction(
    () => press.get(),
    (at) =>
      setNativeProps(target, {
        opacity: opacity + (pressedOpacity - opacity) * at,
        transform: [{ scale: 1 + (pressedScale - 1) * at }],
      }),
  );
  return null;
}
