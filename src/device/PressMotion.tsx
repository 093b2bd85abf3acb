import { type Ref, useEffect, useImperativeHandle, useState } from 'react';
import { Animated, type StyleProp, type View, type ViewStyle } from 'react-native';
import type { PressMotionProps } from './pressMotionTypes';

interface StandInProps {
  ref?: Ref<View | null>;
  view: PressMotionProps['view'];
  style?: StyleProp<ViewStyle>;
}

/** Draws nothing, and gives the view of another component as its own: what animates this one then moves that view. */
function StandIn({ ref, view }: StandInProps) {
  useImperativeHandle<View | null, View | null>(ref, () => view.current, [view]);
  return null;
}

const AnimatedStandIn = Animated.createAnimatedComponent(StandIn);

/** Moves a view that isn't an animated one: those cost several times as much to draw, and most are never pressed. */
export function PressMotion({ view, scale, spring }: PressMotionProps) {
  const [size] = useState(() => new Animated.Value(1));
  useEffect(() => {
    Animated.spring(size, { ...spring, toValue: scale, useNativeDriver: true }).start();
  }, [size, scale, spring]);
  return <AnimatedStandIn view={view} style={{ transform: [{ scale: size }] }} />;
}
