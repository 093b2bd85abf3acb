import { AccessibilityInfo } from 'react-native';

export const isScreenReaderOn = (): Promise<boolean> => AccessibilityInfo.isScreenReaderEnabled();
export const isReducedMotionOn = (): Promise<boolean> => AccessibilityInfo.isReduceMotionEnabled();

export function subscribeToScreenReader(listener: (on: boolean) => void): () => void {
  const subscription = AccessibilityInfo.addEventListener('screenReaderChanged', listener);
  return () => subscription.remove();
}

export function subscribeToReducedMotion(listener: (on: boolean) => void): () => void {
  const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', listener);
  return () => subscription.remove();
}

/** Has the screen reader say something that only the eye would notice. */
export const announce = (message: string): void => AccessibilityInfo.announceForAccessibility(message);
