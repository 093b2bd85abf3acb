import { useLayoutEffect, useRef, useState } from 'react';

/** The same function at each drawing, which calls the newest one: what it is handed to needn't be drawn again. */
export function useSteady<Args extends unknown[]>(latest: (...args: Args) => void): (...args: Args) => void {
  const newest = useRef(latest);
  useLayoutEffect(() => {
    newest.current = latest;
  });
  const [steady] = useState(
    () =>
      (...args: Args) =>
        newest.current(...args),
  );
  return steady;
}
