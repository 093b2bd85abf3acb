import { Animated as SlidingView, StyleSheet } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { useAppTheme } from '../ui/ThemeProvider';
import { tabBarSize, useTabBarFollowSlide } from '../ui/tabBarFrame';
import { control, elevation, space } from '../ui/tokens';
import type { SwipeDirection } from './DeckCard';

interface DeckActionsProps {
  lean: SharedValue<number>;
  onPress: (direction: SwipeDirection) => void;
  onTop: (y: number) => void;
}

const GROWTH = 0.22;

/** Pass and like, within the thumb's reach. The one that a dragged card is heading for grows. */
export function DeckActions({ lean, onPress, onTop }: DeckActionsProps) {
  const { colors } = useAppTheme();
  const { bottom } = useSafeAreaInsets();
  const translateY = useTabBarFollowSlide();
  const pass = useAnimatedStyle(() => ({ transform: [{ scale: 1 + GROWTH * Math.max(0, -lean.get()) }] }));
  const like = useAnimatedStyle(() => ({ transform: [{ scale: 1 + GROWTH * Math.max(0, lean.get()) }] }));
  return (
    <SlidingView.View
      onLayout={({ nativeEvent }) => onTop(nativeEvent.layout.y)}
      style={[styles.bar, { bottom: tabBarSize(bottom).height + space.lg, transform: [{ translateY }] }]}
    >
      <Animated.View style={pass}>
        <PressableScale
          accessibilityRole="button"
          aria-label="Pass"
          pressScale={0.92}
          hitSlop={8}
          onPress={() => onPress(-1)}
          style={[styles.button, styles.pass, { borderColor: colors.border, backgroundColor: colors.surface }]}
        >
          <Icon name="close" size={30} color={colors.text} />
        </PressableScale>
      </Animated.View>
      <Animated.View style={like}>
        <PressableScale
          accessibilityRole="button"
          aria-label="Like"
          pressScale={0.92}
          hitSlop={8}
          onPress={() => onPress(1)}
          style={[styles.button, { backgroundColor: colors.accent }]}
        >
          <Icon name="heart" size={28} color={colors.onAccent} />
        </PressableScale>
      </Animated.View>
    </SlidingView.View>
  );
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    left: space.xxl,
    right: space.xxl,
    flexDirection: 'row',
    justifyContent: 'space-between',
    pointerEvents: 'box-none',
  },
  button: {
    width: control.action,
    height: control.action,
    borderRadius: control.action / 2,
    alignItems: 'center',
    justifyContent: 'center',
    ...elevation.float,
  },
  pass: { borderWidth: 1 },
});
