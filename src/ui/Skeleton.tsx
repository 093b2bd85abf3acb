/*
 * Draws a grey block that fades in and out where content is still to come.
 */
import type { ReactNode } from 'react';
import type { DimensionValue, StyleProp, ViewStyle } from 'react-native';
import Animated, { cubicBezier } from 'react-native-reanimated';
import { useAppTheme } from './ThemeProvider';
import { radius as corner } from './tokens';
import { useReducedMotion } from './useReducedMotion';

interface SkeletonProps {
  width?: DimensionValue;
  height?: DimensionValue;
  radius?: number;
  /**
   * Comes after the box and the pulse, so it can override either.
   */
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** A keyframe animation of the platform: a screen full of these costs JavaScript nothing. */
const pulse = {
  animationName: { from: { opacity: 1 }, to: { opacity: 0.45 } },
  animationDuration: 900,
  animationTimingFunction: cubicBezier(0.455, 0.03, 0.515, 0.955),
  animationDirection: 'alternate',
  animationIterationCount: 'infinite',
} as const;

export function Skeleton({ width = '100%', height = 16, radius = corner.chip, style, children }: SkeletonProps) {
  const { colors } = useAppTheme();
  // With reduced motion the pulse is left out and the block stays at full opacity. Otherwise it
  // fades to 0.45 in 900 ms and back in another 900. It is hidden from screen readers, so the
  // holder has to announce the loading, as ProfileSkeleton does.
  const reducedMotion = useReducedMotion();
  const box = { width, height, borderRadius: radius, backgroundColor: colors.surfaceMuted };
  return (
    <Animated.View aria-hidden style={[box, !reducedMotion && pulse, style]}>
      {children}
    </Animated.View>
  );
}
