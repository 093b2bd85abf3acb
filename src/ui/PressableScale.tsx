import type { ReactNode, Ref } from 'react';
import {
  type GestureResponderEvent,
  Pressable,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  type View,
  type ViewStyle,
} from 'react-native';
import Animated, { ReduceMotion, useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { whenMeant } from './tapGuard';
import { motion } from './tokens';
import { useReducedMotion } from './useReducedMotion';

/** A control without a ground of its own, or a phone without motion, shows the press by this. */
const PRESS_FADE = 0.2;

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
  onPress,
  onPressIn,
  onPressOut,
  ...rest
}: PressableScaleProps) {
  const reducedMotion = useReducedMotion();
  const { opacity = 1 } = StyleSheet.flatten(style) ?? {};
  const fullOpacity = Number(opacity);
  /** From 0 at rest to 1 under the finger. */
  const press = useSharedValue(0);
  const pressed = useAnimatedStyle(() => ({
    opacity: fullOpacity * (1 - PRESS_FADE * press.get()),
    transform: [{ scale: reducedMotion ? 1 : 1 - (1 - pressScale) * press.get() }],
  }));

  // Reanimated knows the setting only as it was when the app started.
  const moveTo = (target: number) =>
    press.set(reducedMotion ? target : withSpring(target, { ...motion.press, reduceMotion: ReduceMotion.Never }));

  return (
    <AnimatedPressable
      {...rest}
      onPress={onPress && whenMeant(onPress, rest['aria-label'])}
      style={[style, pressed]}
      onPressIn={(event: GestureResponderEvent) => {
        moveTo(1);
        onPressIn?.(event);
      }}
      onPressOut={(event: GestureResponderEvent) => {
        moveTo(0);
        onPressOut?.(event);
      }}
    />
  );
}
