import { useLayoutEffect, useRef, useState } from 'react';
import type { View } from 'react-native';

/** The height of the view that gets the props, known before anything is drawn. */
export function useViewHeight() {
  const ref = useRef<View>(null);
  const [height, setHeight] = useState<number | null>(null);
  const measure = () => {
    const now = ref.current?.getBoundingClientRect().height;
    // A phone rounds a height by where the view begins. Where the one follows from the other, it would change for ever.
    if (now !== undefined) setHeight((known) => (known !== null && Math.abs(now - known) < 1 ? known : now));
  };
  useLayoutEffect(measure);
  return { height, props: { ref, onLayout: measure } };
}
