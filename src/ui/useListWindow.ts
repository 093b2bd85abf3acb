import { useState } from 'react';

/** What is in sight, and as much again on either side. */
const AT_REST = 3;

/**
 * How much of a list is kept drawn, in heights of the list. Most visits end without scrolling: rows far from the window
 * are drawn from the first scroll on, before a fling can reach them.
 */
export function useListWindow(inMotion: number) {
  const [hasMoved, setMoved] = useState(false);
  return { windowSize: hasMoved ? inMotion : AT_REST, noteScroll: () => setMoved(true) };
}
