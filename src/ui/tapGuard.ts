import { subscribeToAlertEnd } from '../device/alertEnd';
import { isRecent } from '../device/isRecent';

/** Nobody reads and answers faster; the second tap of a double tap comes within it. */
const TOO_EARLY_MS = 300;
/** Two taps of one finger in one place are hardly ever further apart. */
const SAME_PLACE = 24;

interface PressEvent {
  currentTarget: unknown;
  nativeEvent: { pageX: number; pageY: number };
}

interface Tap {
  /** Null: it was for nobody, and those that follow it there aren't either. */
  target: unknown;
  name: string | undefined;
  x: number;
  y: number;
  passed: () => boolean;
}

/** Begins a wait that counts from when the phone has drawn what the tap did, which takes a cheap one long. */
function startWait(): () => boolean {
  let drawnAt: number | null = null;
  setTimeout(() => {
    drawnAt = Date.now();
  }, 0);
  return () => drawnAt !== null && !isRecent(drawnAt, TOO_EARLY_MS);
}

let lastTap: Tap | null = null;
let isScreenRead = () => true;

/**
 * The whole screen is new, has moved by itself, or something that covered it is gone: nothing on it takes a tap for a
 * moment.
 */
export function holdTaps(): void {
  isScreenRead = startWait();
}

export const areTapsHeld = (): boolean => !isScreenRead();

subscribeToAlertEnd(holdTaps);

/** Quick taps in one place are all meant for what the first one hit, not for what it brought there. */
function isMeant({ currentTarget, nativeEvent }: PressEvent, name: string | undefined): boolean {
  const { pageX: x, pageY: y } = nativeEvent;
  // A screen reader or a keyboard chooses what it presses, wherever that lies.
  if (typeof x !== 'number') return true;
  const before = lastTap && !lastTap.passed() ? lastTap : null;
  const isRepeated = before !== null && Math.hypot(x - before.x, y - before.y) <= SAME_PLACE;
  const takes = isScreenRead() && !(isRepeated && (before.target !== currentTarget || before.name !== name));
  lastTap = { target: takes ? currentTarget : null, name, x, y, passed: startWait() };
  if (!takes) console.debug('[taps] ignored: what it hit had only just come');
  return takes;
}

/** The press handler of everything that can be tapped. A new name makes the same control another one. */
export const whenMeant =
  <Event extends PressEvent>(onPress: ((event: Event) => void) | null | undefined, name?: string) =>
  (event: Event): void => {
    if (onPress && isMeant(event, name)) onPress(event);
  };
