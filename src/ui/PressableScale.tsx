import type { ReactNode, Ref } from 'react';
import {
  type GestureResponderEvent,
  Pressable,
  type PressableProps,
  type StyleProp,
  type View,
  type ViewStyle,
} from 'react-native';
import Animated, { ReduceMotion, useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { motion } from './tokens';
import { useReducedMotion } from './useReducedMotion';

const AnimatedPressable = Animated.createAnimatedComponent(Pressable);

export interface PressableScaleProps extends Omit<PressableProps, 'style' | 'children'> {
  style?: StyleProp<ViewStyle>;
  pressScale?: number;
  children?: ReactNode;
  ref?: Ref<View>;
}

export function PressableScale({
  style,
  pressScale = motion.pressScale,
  onPressIn,
  onPressOut,
  ...rest
}: PressableScaleProps) {
  const reducedMotion = useReducedMotion();
  const scale = useSharedValue(1);
  const scaled = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }));

  // Reanimated knows the setting only as it was when the app started.
  const moveTo = (target: number) =>
    scale.set(reducedMotion ? 1 : withSpring(target, { ...motion.press, reduceMotion: ReduceMotion.Never }));

  return (
    <AnimatedPressable
      {...rest}
      style={[style, scaled]}
      onPressIn={(event: GestureResponderEvent) => {
        moveTo(pressScale);
        onPressIn?.(event);
      }}
      onPressOut={(event: GestureResponderEvent) => {
        moveTo(1);
        onPressOut?.(event);
      }}
    />
  );
}
