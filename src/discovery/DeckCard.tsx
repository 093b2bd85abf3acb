import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, {
  Easing,
  interpolate,
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useReducedMotion } from '../ui/useReducedMotion';

export const SWIPE_OUT_MS = 260;
const FASTEST_MS = 140;
const PRESSED_SHARE = 0.34;
/** Past this share of the width, or thrown this fast, the card goes. */
const LETTING_GO_SHARE = 0.28;
const THROW_SPEED = 700;
const MAX_TILT = 7;
const RESTING_SCALE = 0.96;

const FOLLOW = { reduceMotion: ReduceMotion.Never } as const;
const SETTLE = { damping: 20, stiffness: 220, mass: 0.8, ...FOLLOW } as const;

/** Right is a like, left a pass. */
export type SwipeDirection = 1 | -1;

export interface Departure {
  direction: SwipeDirection;
  /** Points a second, of a card that was thrown; null for one that a button sent. */
  speed: number | null;
}

interface DeckCardProps {
  /** "next" lies complete under the top one; "leaving" no longer belongs to the deck. */
  place: 'top' | 'next' | 'leaving';
  departure: Departure | null;
  /** The side from which a card comes that didn't lie under another one before, if any. */
  entersFrom: SwipeDirection | null;
  /** How far the top card is on its way, from -1 to 1: the buttons and the next card follow it. */
  lean: SharedValue<number>;
  onThrown: (departure: Departure) => void;
  children: ReactNode;
}

/** One layer of the deck. It follows the finger and leaves with its speed; JavaScript only hears of the end. */
export function DeckCard({ place, departure, entersFrom, lean, onThrown, children }: DeckCardProps) {
  const { width } = useWindowDimensions();
  const reducedMotion = useReducedMotion();
  const [origin] = useState(place === 'top' ? entersFrom : null);
  const x = useSharedValue(origin && !reducedMotion ? origin * width * PRESSED_SHARE : 0);
  const opacity = useSharedValue(origin ? 0 : 1);
  /** How far the card has risen: from 0, under another one, to 1, on top. */
  const rise = useSharedValue(place === 'next' ? 0 : 1);

  useEffect(() => {
    if (!origin) return;
    x.set(withSpring(0, SETTLE));
    opacity.set(withTiming(1, { duration: SWIPE_OUT_MS, ...FOLLOW }));
  }, [origin, x, opacity]);

  useEffect(() => {
    rise.set(withTiming(place === 'next' ? 0 : 1, { duration: 180, ...FOLLOW }));
  }, [place, rise]);

  const leave = useEffectEvent(({ direction, speed }: Departure) => {
    lean.set(withTiming(0, { duration: FASTEST_MS, ...FOLLOW }));
    if (speed === null || reducedMotion) {
      if (!reducedMotion) x.set(withTiming(direction * width * PRESSED_SHARE, { duration: SWIPE_OUT_MS, ...FOLLOW }));
      opacity.set(withTiming(0, { duration: SWIPE_OUT_MS, ...FOLLOW }));
      return;
    }
    const target = direction * width * 1.25;
    const atItsSpeed = (Math.abs(target - x.get()) / Math.max(Math.abs(speed), 1)) * 1000;
    const duration = Math.min(SWIPE_OUT_MS, Math.max(FASTEST_MS, atItsSpeed));
    x.set(withTiming(target, { duration, easing: Easing.linear, ...FOLLOW }));
  });
  useEffect(() => {
    if (!departure) return;
    leave(departure);
    // Taken back, or refused by the service, before it was out of sight.
    return () => {
      x.set(withSpring(0, SETTLE));
      opacity.set(withTiming(1, { duration: FASTEST_MS, ...FOLLOW }));
    };
  }, [departure, x, opacity]);

  const drag = Gesture.Pan()
    .enabled(place === 'top')
    // A finger that goes up or down reads the profile.
    .activeOffsetX([-12, 12])
    .failOffsetY([-14, 14])
    .onUpdate(({ translationX }) => {
      x.set(translationX);
      lean.set(Math.max(-1, Math.min(1, translationX / (width * LETTING_GO_SHARE))));
    })
    .onEnd(({ translationX, velocityX }) => {
      const isThrown = Math.abs(velocityX) > THROW_SPEED && velocityX * translationX > 0;
      if (isThrown || Math.abs(translationX) > width * LETTING_GO_SHARE) {
        scheduleOnRN(onThrown, { direction: translationX > 0 ? 1 : -1, speed: velocityX });
        return;
      }
      x.set(withSpring(0, { ...SETTLE, velocity: velocityX }));
      lean.set(withTiming(0, { duration: FASTEST_MS, ...FOLLOW }));
    })
    .onFinalize((_event, isComplete) => {
      // The system took the finger away, with a call or a gesture of its own.
      if (isComplete) return;
      x.set(withSpring(0, SETTLE));
      lean.set(withTiming(0, { duration: FASTEST_MS, ...FOLLOW }));
    });

  const moved = useAnimatedStyle(() => {
    const lifted = Math.max(rise.get(), Math.abs(lean.get()));
    return {
      opacity: opacity.get(),
      transform: [
        { translateX: x.get() },
        { rotate: `${interpolate(x.get(), [-width, width], [-MAX_TILT * 2, MAX_TILT * 2])}deg` },
        { scale: RESTING_SCALE + (1 - RESTING_SCALE) * lifted },
      ],
    };
  });
  const isHidden = place !== 'top';
  return (
    <GestureDetector gesture={drag}>
      <Animated.View
        aria-hidden={isHidden}
        importantForAccessibility={isHidden ? 'no-hide-descendants' : 'auto'}
        testID="deck-card"
        style={[StyleSheet.absoluteFill, isHidden && styles.untouchable, moved]}
      >
        {children}
      </Animated.View>
    </GestureDetector>
  );
}

const styles = StyleSheet.create({ untouchable: { pointerEvents: 'none' } });
