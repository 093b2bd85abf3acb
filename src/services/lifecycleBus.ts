/*
 * Turns the platform's app states into two settled moments, background and foreground, for its
 * subscribers. Going to the background is told at once, while a return is told after the app has
 * stayed active for FOREGROUND_SETTLE_MS. The pure functions decide on a transition, follow stores
 * its state and runs the timer, and deliver calls the subscribers. One platform listener serves
 * them all, from the first subscription to the last unsubscription.
 */
import { getAppState, subscribeToAppState } from '../device/appState';
import type { AppStateName } from '../device/appStateTypes';

export type AppLifecycleState = 'foreground' | 'background';
type AppLifecycleSignal = 'background' | 'foreground_pending' | 'foreground' | null;

export interface AppLifecycleSubscriber {
  onBackground?: () => void;
  onForeground?: () => void;
}

interface Transition {
  state: AppLifecycleState;
  signal: AppLifecycleSignal;
}

/** A glance at another app or a system dialog is no return: the app must stay active for this long. */
export const FOREGROUND_SETTLE_MS = 5_000;

/**
 * "inactive" counts as foreground, since a system dialog may cause it while the app is still in
 * view.
 */
export const getInitialStableAppLifecycleState = (platformState: AppStateName): AppLifecycleState =>
  platformState === 'background' ? 'background' : 'foreground';

/**
 * A return leaves the state at "background" and merely signals that the wait should begin;
 * commitAppLifecycleForeground completes it.
 */
export function reduceAppLifecycleState(state: AppLifecycleState, platformState: AppStateName): Transition {
  if (platformState === 'background') {
    return { state: 'background', signal: state === 'foreground' ? 'background' : null };
  }
  const returning = platformState === 'active' && state === 'background';
  return { state, signal: returning ? 'foreground_pending' : null };
}

export const commitAppLifecycleForeground = (state: AppLifecycleState, platformState: AppStateName): Transition =>
  state === 'background' && platformState === 'active'
    ? { state: 'foreground', signal: 'foreground' }
    : { state, signal: null };

/**
 * Held by identity: the same object added twice is one entry, and the first unsubscription removes
 * it.
 */
const subscribers = new Set<AppLifecycleSubscriber>();
let stableState = getInitialStableAppLifecycleState(getAppState());
let stopPlatformListener: (() => void) | null = null;
let settleTimer: ReturnType<typeof setTimeout> | undefined;

export const isAppInForeground = (): boolean => stableState !== 'background';

export function subscribeToAppLifecycle(subscriber: AppLifecycleSubscriber): () => void {
  if (subscribers.size === 0) {
    // Platform changes weren't followed while nobody was subscribed, so the state is read afresh.
    stableState = getInitialStableAppLifecycleState(getAppState());
    stopPlatformListener = subscribeToAppState(follow);
  }
  subscribers.add(subscriber);
  return () => {
    // A second call of the same function finds nothing to delete and must not tear down the
    // listener.
    if (!subscribers.delete(subscriber) || subscribers.size > 0) return;
    stopPlatformListener?.();
    stopPlatformListener = null;
    clearTimeout(settleTimer);
    stableState = getInitialStableAppLifecycleState(getAppState());
  };
}

function follow(platformState: AppStateName): void {
  // Leaving "active" cancels the wait, so 3 seconds active before a dialog don't count towards the
  // 5 after it.
  if (platformState !== 'active') clearTimeout(settleTimer);
  const signal = enter(reduceAppLifecycleState(stableState, platformState));
  if (signal === 'background') deliver('onBackground');
  if (signal !== 'foreground_pending') return;
  // Another "active" during the wait restarts it, which keeps a single timer pending.
  clearTimeout(settleTimer);
  settleTimer = setTimeout(() => {
    // The platform is asked again when the timer fires, so the return is told only if the app is
    // active then.
    if (enter(commitAppLifecycleForeground(stableState, getAppState())) === 'foreground') deliver('onForeground');
  }, FOREGROUND_SETTLE_MS);
}

function enter({ state, signal }: Transition): AppLifecycleSignal {
  stableState = state;
  return signal;
}

function deliver(moment: keyof AppLifecycleSubscriber): void {
  // The copy fixes who is called in this round; a subscriber added or removed by a callback counts
  // from the next one.
  for (const subscriber of [...subscribers]) {
    try {
      subscriber[moment]?.();
    } catch (error) {
      console.warn('[app-lifecycle] subscriber failed', error);
    }
  }
}
