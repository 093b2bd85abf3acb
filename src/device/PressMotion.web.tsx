import { useLayoutEffect } from 'react';
import type { PressMotionProps } from './pressMotionTypes';

/** About as long as the phone's spring takes. */
const MOVE = '160ms ease-out';

function move({ view, scale }: PressMotionProps): void {
  const { style } = view.current as unknown as HTMLElement;
  style.transition = `opacity ${MOVE}, transform ${MOVE}`;
  style.transform = `scale(${scale})`;
}

export function PressMotion(props: PressMotionProps) {
  useLayoutEffect(() => move(props));
  return null;
}
