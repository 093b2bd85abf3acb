/*
 * Lets a value be chosen by dragging a thumb, tapping the track or using a screen reader's
 * increment and decrement. The outer component measures the track; the handle turns the value into
 * a thumb position and a position back into a stepped value. Gestures run on the UI thread and
 * move the thumb through shared values, calling back to JavaScript only for a new step or the end.
 * The value itself belongs to the caller, and the thumb glides to it whenever no finger drags.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, { ReduceMotion, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { haptic } from './haptic';
import { useAppTheme } from './ThemeProvider';
import { control } from './tokens';
import { useReducedMotion } from './useReducedMotion';

const THUMB = 28;
const TRACK = 6;
const GLIDE_MS = 160;

interface SliderProps {
  label: string;
  value: number;
  /** The value in words, for a screen reader. */
  valueText?: string;
  minimum: number;
  maximum: number;
  step: number;
  /** Each value that the thumb passes, while the finger is on it. */
  onMove: (value: number) => void;
  /** The value at which the finger let go. */
  onChange: (value: number) => void;
}

/** The thumb follows the finger; only its value moves in steps. */
export function Slider(props: SliderProps) {
  const { colors } = useAppTheme();
  // Zero until the first layout, and the handle waits for it, as each position depends on the
  // width.
  const [width, setWidth] = useState(0);
  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} style={styles.slider}>
      <View style={[styles.track, { backgroundColor: `${colors.textMuted}40` }]} />
      {/* Begun anew on a track of another width, the thumb stands in its place instead of gliding there. */}
      {width > 0 && <Handle key={width} width={width} {...props} />}
    </View>
  );
}

/** All that lies on the track. */
function Handle({
  width,
  label,
  value,
  valueText,
  minimum,
  maximum,
  step,
  onMove,
  onChange,
}: SliderProps & { width: number }) {
  const { colors } = useAppTheme();
  const reducedMotion = useReducedMotion();
  // The maximum must lie above the minimum, because the next lines divide by this range.
  const range = maximum - minimum;
  // The thumb's left edge runs from 0 to the width less the thumb. With a width of 328 it travels
  // 300, so 4 on a scale from 0 to 10 lies at 120. At least 1 keeps valueAt from dividing by zero
  // on a very narrow track.
  const travel = Math.max(1, width - THUMB);
  const target = ((value - minimum) / range) * travel;
  const position = useSharedValue(target);
  const grabbedAt = useSharedValue(0);
  // The last step reported in a drag; comparing with it makes onMove fire once per step and not
  // per frame.
  const passed = useSharedValue(value);
  const [isHeld, setHeld] = useState(false);

  // During a drag the gesture owns the position, so new values from onMove must not pull the
  // thumb. After it, the thumb glides to the caller's value, or back if the caller kept the old
  // one. ReduceMotion.Never is there because the setting has been checked already.
  useEffect(() => {
    if (isHeld) return;
    position.set(reducedMotion ? target : withTiming(target, { duration: GLIDE_MS, reduceMotion: ReduceMotion.Never }));
  }, [isHeld, target, reducedMotion, position]);

  const valueAt = (at: number): number => {
    'worklet';
    // Rounds to the nearest step counted from the minimum: on 0 to 10 by 2 with a travel of 300,
    // position 100 gives 4. If the range is no multiple of the step, rounding can overshoot, as
    // with 12 for a step of 4, and the minimum of the two returns 10.
    return Math.min(maximum, minimum + Math.round(((at / travel) * range) / step) * step);
  };
  const settle = (next: number) => {
    // Reports the value before the hold ends, so the glide that follows can aim at the new step.
    haptic.select();
    onChange(next);
    setHeld(false);
  };
  const drag = Gesture.Pan()
    // Sideways only: the finger that scrolls the screen may begin here.
    .activeOffsetX([-4, 4])
    .failOffsetY([-10, 10])
    .onStart(() => {
      // React state can't be set from the UI thread, so the call is scheduled over to JavaScript.
      scheduleOnRN(setHeld, true);
      grabbedAt.set(position.get());
      passed.set(valueAt(position.get()));
    })
    .onUpdate(({ translationX }) => {
      // Added to where the thumb was at the start, because the translation counts from the gesture
      // and not from the track.
      position.set(Math.min(travel, Math.max(0, grabbedAt.get() + translationX)));
      const next = valueAt(position.get());
      if (next === passed.get()) return;
      passed.set(next);
      scheduleOnRN(onMove, next);
    })
    .onEnd(() => scheduleOnRN(settle, passed.get()));
  // Half a thumb is taken off so that its centre lands under the finger: on a width of 328, a tap
  // at 164 gives 150, the middle of the travel.
  const tap = Gesture.Tap().onEnd(({ x }) =>
    scheduleOnRN(settle, valueAt(Math.min(travel, Math.max(0, x - THUMB / 2)))),
  );

  const thumb = useAnimatedStyle(() => ({ transform: [{ translateX: position.get() }] }));
  // The fill is as wide as the track and is pushed left until its right edge lies under the
  // thumb's centre: at 120 on 328 it moves by -194 and 134 remain in sight.
  const filled = useAnimatedStyle(() => ({ transform: [{ translateX: position.get() + THUMB / 2 - width }] }));
  // Goes from the caller's value, stays within the limits and calls onChange alone, without
  // onMove.
  const stepBy = (steps: 1 | -1) => onChange(Math.min(maximum, Math.max(minimum, value + steps * step)));
  return (
    <GestureDetector gesture={Gesture.Exclusive(drag, tap)}>
      <View
        accessible
        accessibilityRole="adjustable"
        aria-label={label}
        aria-valuemin={minimum}
        aria-valuemax={maximum}
        aria-valuenow={value}
        aria-valuetext={valueText}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent }) => stepBy(nativeEvent.actionName === 'increment' ? 1 : -1)}
        style={[StyleSheet.absoluteFill, styles.handle]}
      >
        <View style={styles.track}>
          <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: colors.accent }, filled]} />
        </View>
        <Animated.View style={[styles.thumb, { backgroundColor: colors.accent, borderColor: colors.surface }, thumb]} />
      </View>
    </GestureDetector>
  );
}

/**
 * The track's hidden overflow cuts off the part of the fill that is pushed out to the left.
 */
const styles = StyleSheet.create({
  slider: { height: control.heightCompact, justifyContent: 'center' },
  handle: { justifyContent: 'center' },
  track: { height: TRACK, borderRadius: TRACK / 2, overflow: 'hidden' },
  thumb: {
    position: 'absolute',
    left: 0,
    width: THUMB,
    height: THUMB,
    borderRadius: THUMB / 2,
    borderWidth: 3,
  },
});
