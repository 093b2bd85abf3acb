import { Children, useImperativeHandle, useState } from 'react';
import { type AccessibilityActionEvent, Pressable, View } from 'react-native';
import Animated, { useAnimatedRef, useAnimatedScrollHandler } from 'react-native-reanimated';
import type { SnapWheelProps } from './snapWheelTypes';

const RESTING_SPEED = 0.1;
const STEPS = [{ name: 'increment' }, { name: 'decrement' }];

/** A list that comes to rest with one of its rows in the middle. */
export function SnapWheel({
  ref,
  label,
  valueText,
  children,
  rowHeight,
  inset,
  selectedRow,
  offset,
  onChooseRow,
  onGrab,
  onSettle,
}: SnapWheelProps) {
  const scroller = useAnimatedRef<Animated.ScrollView>();
  const [start] = useState(() => ({ x: 0, y: offset.get() }));
  const follow = useAnimatedScrollHandler((event) => offset.set(event.contentOffset.y));
  useImperativeHandle(ref, () => ({
    scrollTo: (y, { animated }) => scroller.current?.scrollTo({ y, animated }),
  }));

  const step = ({ nativeEvent }: AccessibilityActionEvent) =>
    onChooseRow(selectedRow + (nativeEvent.actionName === 'increment' ? 1 : -1));

  return (
    <View
      accessible
      style={{ flex: 1 }}
      accessibilityRole="adjustable"
      accessibilityLabel={label}
      accessibilityValue={{ text: valueText }}
      accessibilityActions={STEPS}
      onAccessibilityAction={step}
    >
      <Animated.ScrollView
        ref={scroller}
        // A screen reader turns the wheel as a whole, instead of walking through a hundred years.
        importantForAccessibility="no-hide-descendants"
        contentOffset={start}
        contentContainerStyle={{ paddingVertical: inset }}
        showsVerticalScrollIndicator={false}
        nestedScrollEnabled
        bounces={false}
        overScrollMode="never"
        snapToInterval={rowHeight}
        decelerationRate="fast"
        scrollEventThrottle={16}
        onScroll={follow}
        onScrollBeginDrag={onGrab}
        onScrollEndDrag={({ nativeEvent }) => {
          // A faster release glides on, and its end is told by the next event.
          if (Math.abs(nativeEvent.velocity?.y ?? 0) <= RESTING_SPEED) onSettle(nativeEvent.contentOffset.y);
        }}
        onMomentumScrollEnd={({ nativeEvent }) => onSettle(nativeEvent.contentOffset.y)}
      >
        {Children.map(children, (row, index) => (
          <Pressable onPress={() => onChooseRow(index)} style={{ height: rowHeight }}>
            {row}
          </Pressable>
        ))}
      </Animated.ScrollView>
    </View>
  );
}
