import { type ReactNode, useEffect } from 'react';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, { ReduceMotion, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useReducedMotion } from '../../ui/useReducedMotion';

export interface Grid {
  columns: number;
  /** How many places are to be had. */
  count: number;
  /** The distance from one tile to the next. */
  stepX: number;
  stepY: number;
}

const HOLD_MS = 280;
const GLIDE = { duration: 180, reduceMotion: ReduceMotion.Never };

interface MovableTileProps {
  grid: Grid;
  /** The tile's place, counted from 0. */
  place: number;
  isHeld: boolean;
  disabled: boolean;
  /** Called before anything else that a finger does. */
  onTouch: () => void;
  onHold: () => void;
  /** The finger is over another place. */
  onHover: (place: number) => void;
  onDrop: () => void;
  children: ReactNode;
}

/** Glides to its place in a grid; held for a moment, it follows the finger to another one. */
export function MovableTile({
  grid: { columns, count, stepX, stepY },
  place,
  isHeld,
  disabled,
  onTouch,
  onHold,
  onHover,
  onDrop,
  children,
}: MovableTileProps) {
  const reducedMotion = useReducedMotion();
  const [homeX, homeY] = [(place % columns) * stepX, Math.floor(place / columns) * stepY];
  const x = useSharedValue(homeX);
  const y = useSharedValue(homeY);
  const startX = useSharedValue(0);
  const startY = useSharedValue(0);
  const hovered = useSharedValue(place);

  useEffect(() => {
    if (isHeld) return;
    x.set(reducedMotion ? homeX : withTiming(homeX, GLIDE));
    y.set(reducedMotion ? homeY : withTiming(homeY, GLIDE));
  }, [isHeld, homeX, homeY, reducedMotion, x, y]);

  const drag = Gesture.Pan()
    .enabled(!disabled)
    .activateAfterLongPress(HOLD_MS)
    .onBegin(() => scheduleOnRN(onTouch))
    .onStart(() => {
      startX.set(x.get());
      startY.set(y.get());
      hovered.set(place);
      scheduleOnRN(onHold);
    })
    .onUpdate(({ translationX, translationY }) => {
      x.set(startX.get() + translationX);
      y.set(startY.get() + translationY);
      const column = Math.max(0, Math.min(columns - 1, Math.round(x.get() / stepX)));
      const over = Math.max(0, Math.min(count - 1, Math.round(y.get() / stepY) * columns + column));
      if (over === hovered.get()) return;
      hovered.set(over);
      scheduleOnRN(onHover, over);
    })
    // Also when the system takes the finger away.
    .onFinalize(() => scheduleOnRN(onDrop));

  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: x.get() }, { translateY: y.get() }] }));
  return (
    <GestureDetector gesture={drag}>
      <Animated.View style={[{ position: 'absolute', top: 0, left: 0, zIndex: isHeld ? 1 : 0 }, moved]}>
        {children}
      </Animated.View>
    </GestureDetector>
  );
}
