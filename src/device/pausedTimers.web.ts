/*
 * Replaces the window's timer functions so that a callback falling due in the background is kept
 * under its timer's id and runs once the app leaves the background. Clearing a timer also drops
 * its kept callback.
 */
import { getAppState, subscribeToAppState } from './appState';
import { runSystemTimersWith } from './steering';

type Start = (work: () => void, ms?: number) => number;
type Stop = (id?: number) => void;

/** Android fires no timer of an app that is in the background. Those that fall due meanwhile fire at the return. */
export function pauseTimersInBackground(): void {
  const { setTimeout, clearTimeout, setInterval, clearInterval } = window;
  // Keyed by id, so an interval that falls due five times in the background fires once at the
  // return.
  const due = new Map<number, () => void>();

  const pausing =
    (start: Start) =>
    (work: (...values: unknown[]) => void, ms?: number, ...values: unknown[]): number => {
      const fire = () => work(...values);
      const id = start(() => {
        if (getAppState() === 'background') due.set(id, fire);
        else fire();
      }, ms);
      return id;
    };
  const forgetting =
    (stop: Stop): Stop =>
    (id) => {
      if (id !== undefined) due.delete(id);
      stop(id);
    };

  runSystemTimersWith((work, ms) => setTimeout(work, ms));
  Object.assign(window, {
    setTimeout: pausing(setTimeout),
    setInterval: pausing(setInterval),
    clearTimeout: forgetting(clearTimeout),
    clearInterval: forgetting(clearInterval),
  });
  subscribeToAppState((state) => {
    if (state === 'background') return;
    // This is the browser's own timer, taken before the replacement, so it can't be held back
    // itself.
    setTimeout(() => {
      for (const [id, fire] of due) {
        // Removed before it runs; a callback that clears a later timer still keeps that one from
        // firing.
        due.delete(id);
        fire();
      }
    });
  });
}
