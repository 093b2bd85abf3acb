import { useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  Extrapolation,
  interpolate,
  interpolateColor,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated';
import { SnapWheel } from '../device/SnapWheel';
import type { SnapWheelHandle } from '../device/snapWheelTypes';
import { FONT, fontScaling } from './fonts';
import { useAppTheme } from './ThemeProvider';
import { useReducedMotion } from './useReducedMotion';
import { rowAtOffset, WHEEL_ROW_HEIGHT } from './wheelRules';

export const WHEEL_HEIGHT = WHEEL_ROW_HEIGHT * 5;

export interface WheelItem {
  label: string;
  value: number;
}

interface WheelColumnProps {
  data: readonly WheelItem[];
  selectedValue: number;
  onValueChange: (value: number) => void;
  width: number;
  accessibilityLabel: string;
}

export function WheelColumn({ data, selectedValue, onValueChange, width, accessibilityLabel }: WheelColumnProps) {
  const reducedMotion = useReducedMotion();
  const wheel = useRef<SnapWheelHandle>(null);
  const reported = useRef<number | null>(null);
  /** The row that the wheel was sent to; where it passes on its way there is nobody's choice. */
  const heading = useRef<number | null>(null);
  const selectedRow = Math.max(
    0,
    data.findIndex((item) => item.value === selectedValue),
  );
  const offset = useSharedValue(selectedRow * WHEEL_ROW_HEIGHT);

  useEffect(() => {
    const own = reported.current === selectedValue;
    reported.current = null;
    if (own) return;
    const frame = requestAnimationFrame(() => {
      heading.current = null;
      wheel.current?.scrollTo(selectedRow * WHEEL_ROW_HEIGHT, { animated: false });
    });
    return () => cancelAnimationFrame(frame);
  }, [selectedRow, selectedValue]);

  const report = (row: number) => {
    const item = data[row];
    if (!item) return;
    reported.current = item.value;
    onValueChange(item.value);
  };

  const turnTo = (row: number) => {
    heading.current = row;
    wheel.current?.scrollTo(row * WHEEL_ROW_HEIGHT, { animated: !reducedMotion });
  };

  const settle = (restingOffset: number) => {
    const row = rowAtOffset(restingOffset, data.length);
    if (heading.current !== null && heading.current !== row) return turnTo(heading.current);
    heading.current = null;
    if (data[row]?.value !== selectedValue) report(row);
    if (Math.abs(restingOffset - row * WHEEL_ROW_HEIGHT) >= 1) turnTo(row);
  };

  return (
    <View style={[styles.window, { width }]}>
      <SnapWheel
        ref={wheel}
        label={accessibilityLabel}
        valueText={data[selectedRow]?.label ?? ''}
        rowHeight={WHEEL_ROW_HEIGHT}
        inset={WHEEL_ROW_HEIGHT * 2}
        selectedRow={selectedRow}
        offset={offset}
        onChooseRow={(row) => {
          if (!data[row]) return;
          report(row);
          turnTo(row);
        }}
        onGrab={() => {
          heading.current = null;
        }}
        onSettle={settle}
      >
        {data.map((item, row) => (
          <WheelRow key={item.value} label={item.label} row={row} offset={offset} selected={row === selectedRow} />
        ))}
      </SnapWheel>
    </View>
  );
}

interface WheelRowProps {
  label: string;
  row: number;
  offset: SharedValue<number>;
  selected: boolean;
}

/** Text size in the middle of the wheel, beside it, and further away. */
const FAR_SIZE = 20 * 0.84;
const SHOWN_SIZES = [24, 20 * 0.92, FAR_SIZE];

function WheelRow({ label, row, offset, selected }: WheelRowProps) {
  const { text, textMuted } = useAppTheme().colors;
  const fontSize = selected ? 24 : 20;
  const look = useAnimatedStyle(() => {
    const distance = Math.abs(offset.get() / WHEEL_ROW_HEIGHT - row);
    // Most of a hundred years are out of sight: they must cost nothing while the wheel turns.
    if (distance >= 2) return { color: textMuted, opacity: 0.25, transform: [{ scale: FAR_SIZE / fontSize }] };
    return {
      color: interpolateColor(distance, [0, 1], [text, textMuted]),
      opacity: interpolate(distance, [0, 1, 2], [1, 0.5, 0.25], Extrapolation.CLAMP),
      transform: [{ scale: interpolate(distance, [0, 1, 2], SHOWN_SIZES, Extrapolation.CLAMP) / fontSize }],
    };
  });
  return (
    <Animated.Text
      {...fontScaling()}
      numberOfLines={1}
      style={[styles.label, { fontSize, fontFamily: selected ? FONT.bold : FONT.medium }, look]}
    >
      {label}
    </Animated.Text>
  );
}

const styles = StyleSheet.create({
  window: { height: WHEEL_HEIGHT },
  // A little tighter than the font: "September" must fit its column.
  label: { letterSpacing: -0.3, lineHeight: WHEEL_ROW_HEIGHT, textAlign: 'center' },
});
