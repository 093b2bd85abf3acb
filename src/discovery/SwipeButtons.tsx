import { ActivityIndicator, StyleSheet, View } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, elevation, space } from '../ui/tokens';
import type { SwipeDirection } from './DeckCard';

interface SwipeButtonsProps {
  onPress: (direction: SwipeDirection) => void;
  /** How far the card under the finger has gone, from -1 to 1: the button that it is heading for grows. */
  lean?: SharedValue<number>;
  disabled?: boolean;
  /** The one whose press is on its way to the service. */
  running?: SwipeDirection | null;
}

const GROWTH = 0.22;

/** Pass and like, side by side within the thumb's reach. */
export function SwipeButtons({ running = null, ...rest }: SwipeButtonsProps) {
  return (
    <View style={styles.row}>
      <SwipeButton direction={-1} isRunning={running === -1} {...rest} />
      <SwipeButton direction={1} isRunning={running === 1} {...rest} />
    </View>
  );
}

interface SwipeButtonProps extends Omit<SwipeButtonsProps, 'running'> {
  direction: SwipeDirection;
  isRunning: boolean;
}

function SwipeButton({ direction, lean, disabled = false, isRunning, onPress }: SwipeButtonProps) {
  const { colors } = useAppTheme();
  const grown = useAnimatedStyle(() => ({
    transform: [{ scale: 1 + GROWTH * Math.max(0, direction * (lean?.get() ?? 0)) }],
  }));
  const isLike = direction === 1;
  const color = isLike ? colors.onAccent : colors.text;
  return (
    <Animated.View style={grown}>
      <PressableScale
        accessibilityRole="button"
        aria-label={isLike ? 'Like' : 'Pass'}
        aria-disabled={disabled}
        aria-busy={disabled}
        disabled={disabled}
        pressScale={0.92}
        hitSlop={8}
        onPress={() => onPress(direction)}
        style={[
          styles.button,
          isLike
            ? { backgroundColor: colors.accent }
            : { borderWidth: 1, borderColor: colors.border, backgroundColor: colors.surface },
          disabled && styles.disabled,
        ]}
      >
        {isRunning ? (
          <ActivityIndicator color={color} />
        ) : (
          <Icon name={isLike ? 'heart' : 'close'} size={isLike ? 28 : 30} color={color} />
        )}
      </PressableScale>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingHorizontal: space.xxl,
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
  disabled: { opacity: 0.45 },
});
