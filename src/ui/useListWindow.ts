import { useEffect, useState } from 'react';

/** What is in sight, and as much again on either side. */
const AT_FIRST = 3;
const OPENED_AFTER_MS = 2000;

/**
 * How much of a list is kept drawn, in heights of the list. While its screen opens, rows far from the window only delay
 * it: they follow with the first scroll, or once the screen has come to rest, so that a fling finds them drawn.
 */
export function useListWindow(whole: number) {
  const [isOpened, setOpened] = useState(false);
  const noteScroll = () => setOpened(true);
  useEffect(() => {
    const timer = setTimeout(() => setOpened(true), OPENED_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return { windowSize: isOpened ? whole : AT_FIRST, noteScroll };
}
