/*
 * Draws a switch whose thumb slides between two ends as isOn changes. It takes no presses and
 * keeps only the thumb's offset.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { ReduceMotion, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { useAppTheme } from './ThemeProvider';
import { useReducedMotion } from './useReducedMotion';

const TRACK = { width: 48, height: 28 };
const GAP = 3;
/**
 * 28 less a gap of 3 on both sides leaves a thumb of 22.
 */
const THUMB = TRACK.height - 2 * GAP;
const SLIDE_MS = 150;

/** Shows whether something is on; the row that holds it is what the member presses. */
export function SwitchMark({ isOn }: { isOn: boolean }) {
  const { colors } = useAppTheme();
  const reducedMotion = useReducedMotion();
  // The way is 48 - 28 = 20, which is also the inner width of 42 less the thumb of 22, so the gap
  // is equal at both ends.
  const target = isOn ? TRACK.width - TRACK.height : 0;
  // Starts at its target, so a switch that is on from the beginning doesn't slide into place.
  const offset = useSharedValue(target);
  useEffect(() => {
    offset.set(reducedMotion ? target : withTiming(target, { duration: SLIDE_MS, reduceMotion: ReduceMotion.Never }));
  }, [target, reducedMotion, offset]);
  const thumb = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  return (
    <View style={[styles.track, { backgroundColor: isOn ? colors.accent : `${colors.textMuted}66` }]}>
      <Animated.View style={[styles.thumb, thumb]} />
    </View>
  );
}

/**
 * The thumb is white in both themes; only the track changes colour.
 */
const styles = StyleSheet.create({
  track: { ...TRACK, padding: GAP, borderRadius: TRACK.height / 2 },
  thumb: { width: THUMB, height: THUMB, borderRadius: THUMB / 2, backgroundColor: '#FFFFFF' },
});
