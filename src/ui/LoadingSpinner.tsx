import { ActivityIndicator, type ActivityIndicatorProps } from 'react-native';
import Animated from 'react-native-reanimated';

/** By the platform: a list full of photos needs no timers for it. */
const late = {
  opacity: 0,
  animationName: { from: { opacity: 0 }, to: { opacity: 1 } },
  animationDelay: 300,
  animationDuration: 150,
  animationFillMode: 'forwards',
} as const;

/** Stands for what loads by itself. What comes soon comes without it: a spinner that only blinks looks like a fault. */
export const LoadingSpinner = (spinner: ActivityIndicatorProps) => (
  <Animated.View style={late}>
    <ActivityIndicator {...spinner} />
  </Animated.View>
);
