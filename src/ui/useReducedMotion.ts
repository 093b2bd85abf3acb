import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { isReducedMotionOn, subscribeToReducedMotion } from '../device/accessibility';

const reducedMotion = createStore<boolean>(() => false);
const report = (on: boolean) => reducedMotion.setState(on, true);

isReducedMotionOn().then(report, () => {});
subscribeToReducedMotion(report);

export const isMotionReduced = (): boolean => reducedMotion.getState();

/** Whether the phone asks for less movement, also when the member changes it while the app runs. */
export const useReducedMotion = (): boolean => useStore(reducedMotion);
