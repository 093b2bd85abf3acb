import { Pressable as PlatformPressable, type PressableProps } from 'react-native';
import { whenMeant } from './tapGuard';

/** What can be tapped without shrinking under the finger. */
export const Pressable = ({ onPress, ...rest }: PressableProps) => (
  <PlatformPressable {...rest} onPress={onPress && whenMeant(onPress, rest['aria-label'])} />
);
