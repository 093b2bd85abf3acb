import { Animated, StyleSheet } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { tabBarSize, useTabBarFollowSlide } from '../ui/tabBarFrame';
import { control, space } from '../ui/tokens';
import type { SwipeDirection } from './DeckCard';
import { SwipeButtons } from './SwipeButtons';

interface DeckActionsProps {
  lean: SharedValue<number>;
  /** False while the member can't see yet whom they would answer. */
  isShown: boolean;
  onPress: (direction: SwipeDirection) => void;
  onTop: (y: number) => void;
}

/** Pass and like above the tab bar, which they follow when it hides. */
export function DeckActions({ lean, isShown, onPress, onTop }: DeckActionsProps) {
  const { bottom } = useSafeAreaInsets();
  const translateY = useTabBarFollowSlide();
  return (
    <Animated.View
      onLayout={({ nativeEvent }) => onTop(nativeEvent.layout.y)}
      style={[styles.bar, { bottom: tabBarSize(bottom).height + space.lg, transform: [{ translateY }] }]}
    >
      {isShown && <SwipeButtons lean={lean} onPress={onPress} />}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  bar: { position: 'absolute', left: 0, right: 0, height: control.action, pointerEvents: 'box-none' },
});
