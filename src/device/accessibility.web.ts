import { logToPhone, steering, subscribeToPhone } from './steering';

const reducedMotion = () => window.matchMedia('(prefers-reduced-motion: reduce)');

export const isScreenReaderOn = async (): Promise<boolean> => steering.screenReader;
export const isReducedMotionOn = async (): Promise<boolean> => reducedMotion().matches;

export const subscribeToScreenReader = (listener: (on: boolean) => void): (() => void) =>
  subscribeToPhone('screenReader', listener);

export function subscribeToReducedMotion(listener: (on: boolean) => void): () => void {
  const query = reducedMotion();
  const report = () => listener(query.matches);
  query.addEventListener('change', report);
  return () => query.removeEventListener('change', report);
}

export const announce = (message: string): void => logToPhone(`announce ${message}`);
