import type { ViewProps } from 'react-native';
import { KeyboardStickyView } from 'react-native-keyboard-controller';
import { space } from './tokens';
import { useRoomBelow } from './useRoomBelow';

/** The way on: at the screen's lower edge, and on the keyboard when that is open. It needs a ground of its own. */
export function KeyboardFooter({ style, ...rest }: ViewProps) {
  const room = useRoomBelow();
  return <KeyboardStickyView {...rest} offset={{ opened: room - space.sm }} style={[{ paddingBottom: room }, style]} />;
}
