import { type ReactNode, type RefObject, useRef, useState } from 'react';
import { Pressable, type PressableProps, type StyleProp, StyleSheet, type View, type ViewStyle } from 'react-native';
import { PressMotion } from '../device/PressMotion';
import { whenMeant } from './tapGuard';
import { motion } from './tokens';
import { useReducedMotion } from './useReducedMotion';

/** A control without a ground of its own, or a phone without motion, shows the press by this. */
const PRESS_FADE = 0.2;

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
        style={style}
        onPressIn={(event) => {
          setPressed(true);
          onPressIn?.(event);
        }}
        onPressOut={(event) => {
          setPressed(false);
          onPressOut?.(event);
        }}
      />
      {isPressed !== null && <Motion view={view} isPressed={isPressed} style={style} pressScale={pressScale} />}
    </>
  );
}

interface MotionProps {
  view: RefObject<View | null>;
  isPressed: boolean;
  style: StyleProp<ViewStyle>;
  pressScale: number;
}

function Motion({ view, isPressed, style, pressScale }: MotionProps) {
  const reducedMotion = useReducedMotion();
  const opacity = Number(StyleSheet.flatten(style)?.opacity ?? 1);
  return (
    <PressMotion
      view={view}
      isPressed={isPressed}
      opacity={opacity}
      pressedOpacity={opacity * (1 - PRESS_FADE)}
      pressedScale={reducedMotion ? 1 : pressScale}
      spring={reducedMotion ? null : motion.press}
    />
  );
}
