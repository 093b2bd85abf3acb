import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, {
  Easing,
  ReduceMotion,
  type SharedValue,
  useAnimatedReaction,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import Svg, { Path } from 'react-native-svg';
import { scheduleOnRN } from 'react-native-worklets';
import { haptic } from '../ui/haptic';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { useReducedMotion } from '../ui/useReducedMotion';
import {
  BAR_PITCH,
  BAR_WIDTH,
  barHeight,
  barLevels,
  layOutPicker,
  type PickerLayout,
  partEnd,
  startAt,
  steppedStart,
  WAVE_HEIGHT,
  windowPosition,
} from './partPickerMath';
import { formatSongClock } from './songRecords';

interface SongPartPickerProps {
  /** How loud the song is from start to end, from 0 to 100. */
  waveform: readonly number[];
  durationMs: number;
  clipMs: number;
  startMs: number;
  onChange: (startMs: number) => void;
  /** The place that the preview has come to; null while there is none. */
  playheadMs: number | null;
  onDragStart?: () => void;
}

// The member's own setting decides; Reanimated knows it only as it was when the app started.
const timed = (duration: number, easing = Easing.inOut(Easing.quad)) => ({
  duration,
  easing,
  reduceMotion: ReduceMotion.Never,
});

/** All bars as one drawing: a view for each would cost more than the song. */
function barsPath(waveform: readonly number[], bars: number): string {
  return barLevels(waveform, bars)
    .map((level, bar) => {
      const x = bar * BAR_PITCH + BAR_WIDTH / 2;
      const half = (barHeight(level) - BAR_WIDTH) / 2;
      return `M${x} ${WAVE_HEIGHT / 2 - half}v${half * 2}`;
    })
    .join('');
}

/** The member drags a window over the song's waveform; what lies under it plays on the profile. */
export function SongPartPicker({
  waveform,
  durationMs,
  clipMs,
  startMs,
  onChange,
  playheadMs,
  onDragStart,
}: SongPartPickerProps) {
  const { colors, isDark } = useAppTheme();
  const reducedMotion = useReducedMotion();
  const [width, setWidth] = useState(0);
  const layout = layOutPicker(width, { durationMs, clipMs });
  const { canvasWidth, windowWidth, furthest, isWhole, bars } = layout;
  const target = windowPosition(startMs, layout);
  const position = useSharedValue(target);
  const grabbedAt = useSharedValue(0);
  const played = useSharedValue(0);
  const reveal = useSharedValue(0);

  const isLaidOut = canvasWidth > 0;
  useEffect(() => {
    if (!isLaidOut) return;
    position.set(reducedMotion ? target : withTiming(target, timed(240)));
  }, [isLaidOut, target, reducedMotion, position]);
  useEffect(() => {
    if (isLaidOut) reveal.set(reducedMotion ? 1 : withTiming(1, timed(480, Easing.out(Easing.cubic))));
  }, [isLaidOut, reducedMotion, reveal]);
  useEffect(() => {
    if (playheadMs === null || windowWidth === 0) {
      played.set(0);
      return;
    }
    const share = (playheadMs - (isWhole ? 0 : startMs)) / clipMs;
    played.set(withTiming(Math.min(1, Math.max(0, share)) * windowWidth, timed(220, Easing.linear)));
  }, [playheadMs, startMs, clipMs, isWhole, windowWidth, played]);

  const begin = () => {
    haptic.soft();
    onDragStart?.();
  };
  const commit = (at: number) => {
    haptic.select();
    onChange(startAt(at, layout));
  };
  const centreOn = (x: number) => {
    const at = Math.min(furthest, Math.max(0, x - windowWidth / 2));
    position.set(reducedMotion ? at : withTiming(at, timed(200)));
    onDragStart?.();
    commit(at);
  };
  const canMove = !isWhole && furthest > 0;
  const drag = Gesture.Pan()
    .enabled(canMove)
    // Sideways only: on a low phone the finger that scrolls the sheet may begin here.
    .activeOffsetX([-2, 2])
    .failOffsetY([-8, 8])
    .onStart(() => {
      grabbedAt.set(position.get());
      scheduleOnRN(begin);
    })
    .onUpdate(({ translationX }) => {
      position.set(Math.min(furthest, Math.max(0, grabbedAt.get() + translationX)));
    })
    .onEnd(() => scheduleOnRN(commit, position.get()));
  const tap = Gesture.Tap()
    .enabled(canMove)
    .onEnd(({ x }) => scheduleOnRN(centreOn, x));

  const canvas = useAnimatedStyle(() => ({
    opacity: reveal.get(),
    transform: [{ scaleY: 0.4 + 0.6 * reveal.get() }],
  }));
  // Each layer of bars is cut out by a moving frame, and moves back inside it: the bars themselves stand still.
  const frame = useAnimatedStyle(() => ({ transform: [{ translateX: position.get() }] }));
  const framed = useAnimatedStyle(() => ({ transform: [{ translateX: -position.get() }] }));
  const heard = useAnimatedStyle(() => ({ transform: [{ translateX: played.get() - windowWidth }] }));
  const heardBars = useAnimatedStyle(() => ({
    transform: [{ translateX: windowWidth - played.get() - position.get() }],
  }));
  const head = useAnimatedStyle(() => ({
    opacity: played.get() > 0 ? 1 : 0,
    transform: [{ translateX: played.get() }],
  }));

  const path = barsPath(waveform, bars);
  const drawBars = (color: string) => (
    <Svg width={canvasWidth} height={WAVE_HEIGHT}>
      <Path d={path} stroke={color} strokeWidth={BAR_WIDTH} strokeLinecap="round" />
    </Svg>
  );
  const step = (steps: 1 | -1) => onChange(steppedStart(startMs, steps, layout));

  return (
    <View style={styles.picker}>
      <GestureDetector gesture={Gesture.Exclusive(drag, tap)}>
        <View
          accessible
          accessibilityRole="adjustable"
          accessibilityLabel={`The part that plays: ${partTimes(startMs, layout).join(' to ')}`}
          accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
          onAccessibilityAction={({ nativeEvent }) => step(nativeEvent.actionName === 'increment' ? 1 : -1)}
          onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
          style={styles.wave}
        >
          {isLaidOut && (
            <Animated.View style={[{ width: canvasWidth, height: WAVE_HEIGHT }, canvas]}>
              {drawBars(isDark ? 'rgba(248,246,248,0.18)' : 'rgba(26,15,26,0.16)')}
              <Animated.View style={[styles.window, { width: windowWidth, backgroundColor: colors.accentSoft }, frame]}>
                <Animated.View style={framed}>{drawBars(`${colors.accent}80`)}</Animated.View>
                <Animated.View style={[styles.heard, { width: windowWidth }, heard]}>
                  <Animated.View style={heardBars}>{drawBars(colors.accent)}</Animated.View>
                </Animated.View>
                <Animated.View style={[styles.head, { backgroundColor: isDark ? '#FFFFFF' : colors.text }, head]} />
                <View style={[styles.border, { borderColor: colors.accent }]}>
                  {!isWhole && <View style={[styles.grip, { backgroundColor: colors.accent }]} />}
                  {!isWhole && <View style={[styles.grip, { backgroundColor: colors.accent }]} />}
                </View>
              </Animated.View>
            </Animated.View>
          )}
        </View>
      </GestureDetector>
      <PartTimes position={position} startMs={startMs} layout={layout} />
    </View>
  );
}

/** When the part begins and ends, as a clock shows it. */
const partTimes = (startMs: number, layout: PickerLayout): string[] => {
  const from = layout.isWhole ? 0 : startMs;
  return [from, partEnd(from, layout)].map(formatSongClock);
};

interface PartTimesProps {
  position: SharedValue<number>;
  startMs: number;
  layout: PickerLayout;
}

/** Follows the window, while `startMs` only learns where it was let go. Only these words are drawn anew meanwhile. */
function PartTimes({ position, startMs, layout }: PartTimesProps) {
  const { colors } = useAppTheme();
  const { isWhole, msPerPixel, durationMs } = layout;
  const [seconds, setSeconds] = useState(startMs / 1000);
  useEffect(() => setSeconds(startMs / 1000), [startMs]);
  useAnimatedReaction(
    () => Math.round((position.get() * msPerPixel) / 1000),
    (now, before) => {
      if (before !== null && now !== before) scheduleOnRN(setSeconds, now);
    },
    [msPerPixel],
  );
  return (
    <View style={styles.times}>
      <Text style={[styles.clock, { color: colors.text }]}>{partTimes(seconds * 1000, layout).join(' – ')}</Text>
      <Text style={[styles.clock, styles.length, { color: colors.textMuted }]}>
        {isWhole ? 'The whole song plays' : `of ${formatSongClock(durationMs)}`}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  picker: { gap: space.md },
  wave: { height: WAVE_HEIGHT, overflow: 'hidden' },
  window: {
    position: 'absolute',
    top: 0,
    left: 0,
    height: WAVE_HEIGHT,
    borderRadius: radius.chip,
    overflow: 'hidden',
  },
  heard: { position: 'absolute', top: 0, left: 0, height: WAVE_HEIGHT, overflow: 'hidden' },
  head: { position: 'absolute', top: 10, bottom: 10, left: 0, width: 2, borderRadius: 1 },
  border: {
    ...StyleSheet.absoluteFill,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 4,
    borderWidth: 2,
    borderRadius: radius.chip,
  },
  grip: { width: 3, height: '24%', borderRadius: 1.5 },
  times: { flexDirection: 'row', justifyContent: 'space-between', gap: space.sm },
  clock: { ...type.labelStrong, fontVariant: ['tabular-nums'] },
  length: { fontFamily: type.label.fontFamily },
});
