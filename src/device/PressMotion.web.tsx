import { useLayoutEffect } from 'react';
import type { PressMotionProps } from './pressMotionTypes';

/** About as long as the phone's spring takes. */
const MOVE = '160ms ease-out';

function move({ view, isPressed, opacity, pressedOpacity, pressedScale, spring }: PressMotionProps): void {
  const { style } = view.current as unknown as HTMLElement;
  style.transition = spring ? `opacity ${MOVE}, transform ${MOVE}` : 'none';
  style.opacity = String(isPressed ? pressedOpacity : opacity);
  style.transform = `scale(${isPressed ? pressedScale : 1})`;
}

export function PressMotion(props: PressMotionProps) {
  useLayoutEffect(() => move(props));
  return null;
}
