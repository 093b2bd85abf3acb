import { type ReactNode, useEffect, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { TAP_GUARD_MS } from './wizard';

interface TapGuardProps {
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Takes no touch at first: the second tap of a double tap was meant for what stood here before. */
export function TapGuard({ style, children }: TapGuardProps) {
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsOpen(true), TAP_GUARD_MS);
    return () => clearTimeout(timer);
  }, []);
  return <View style={[style, { pointerEvents: isOpen ? 'auto' : 'none' }]}>{children}</View>;
}
