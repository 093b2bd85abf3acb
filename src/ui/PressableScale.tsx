import { type ReactNode, type RefObject, useRef, useState } from 'react';
import { Pressable, type PressableProps, type StyleProp, StyleSheet, type View, type ViewStyle } from 'react-native';
import { PressMotion } from '../device/PressMotion';
import { whenMeant } from './tapGuard';
import { motion } from './tokens';
import { useReducedMotion } from './useReducedMotion';

/** A control without a ground of its own, or a phone without motion, shows the press by this. */
const PRESSED_OPACITY = 0.8;

const opacityOf = (style: StyleProp<ViewStyle>): number => Number(StyleSheet.flatten(style)?.opacity ?? 1);

export interface PressableScaleProps extends Omit<PressableProps, 'style' | 'children'> {
  style?: StyleProp<ViewStyle>;
  pressScale?: number;
  children?: ReactNode;
}

export function PressableScale({
  style,
  pressScale = motion.pressScale,
  onPress,
  onPressIn,
  onPressOut,
  ...rest
}: PressableScaleProps) {
  const view = useRef<View>(null);
  /** Null until the first press: a screen has many controls, and none of them moves before. */
  const [isPressed, setPressed] = useState<boolean | null>(null);
  return (
    <>
      <Pressable
        {...rest}
        ref={view}
        onPress={onPress && whenMeant(onPress, rest['aria-label'])}
        style={isPressed ? [style, { opacity: PRESSED_OPACITY * opacityOf(style) }] : style}
        onPressIn={(event) => {
          setPressed(true);
          onPressIn?.(event);
        }}
        onPressOut={(event) => {
          setPressed(false);
          onPressOut?.(event);
        }}
      />
      {isPressed !== null && <Motion view={view} scale={isPressed ? pressScale : 1} />}
    </>
  );
}

function Motion({ view, scale }: { view: RefObject<View | null>; scale: number }) {
  return <PressMotion view={view} scale={useReducedMotion() ? 1 : scale} spring={motion.press} />;
}
