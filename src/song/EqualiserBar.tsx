import { useEffect } from 'react';
import Animated, {
  cancelAnimation,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withRepeat,
  withSequence,
  withTiming,
} from 'react-native-reanimated';
import { useReducedMotion } from '../ui/useReducedMotion';

const BARS = [
  { delayMs: 0, peak: 0.95 },
  { delayMs: 180, peak: 0.7 },
  { delayMs: 90, peak: 0.85 },
] as const;

const RESTING = 0.35;
const STILL = 0.7;

interface EqualiserBarProps {
  index: 0 | 1 | 2;
  moving: boolean;
  /** The height of the whole row. */
  height: number;
  color: string;
}

const to = (level: number, duration: number) => withTiming(level, { duration, reduceMotion: ReduceMotion.Never });

/** One of the three bars that bounce while a song sounds. */
export function EqualiserBar({ index, moving, height, color }: EqualiserBarProps) {
  const reducedMotion = useReducedMotion();
  const level = useSharedValue(RESTING);
  const { delayMs, peak } = BARS[index];
  const nextPeak = BARS[(index + 1) % BARS.length]?.peak ?? peak;

  useEffect(() => {
    if (!moving || reducedMotion) {
      level.set(to(moving ? STILL : RESTING, 200));
      return;
    }
    const dance = withSequence(to(peak, 260), to(0.3, 300), to(0.8 * nextPeak, 240), to(0.4, 280));
    level.set(withDelay(delayMs, withRepeat(dance, -1, true, undefined, ReduceMotion.Never), ReduceMotion.Never));
    return () => cancelAnimation(level);
  }, [moving, reducedMotion, level, delayMs, peak, nextPeak]);

  // Scaled rather than resized: the row isn't laid out anew for each frame.
  const bounce = useAnimatedStyle(() => {
    const shown = Math.max(3, level.get() * height);
    return { transform: [{ translateY: (height - shown) / 2 }, { scaleY: shown / height }] };
  });
  return <Animated.View style={[{ width: 3.5, height, borderRadius: 1.75, backgroundColor: color }, bounce]} />;
}
