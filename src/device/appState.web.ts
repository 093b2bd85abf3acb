import type { AppStateName } from './appStateTypes';
import { subscribeToPhone } from './steering';

let current: AppStateName = 'active';
const listeners = new Set<(state: AppStateName) => void>();

function change(next: AppStateName): void {
  if (next === current) return;
  current = next;
  for (const listener of listeners) listener(next);
}

subscribeToPhone('appState', change);
globalThis.document?.addEventListener('visibilitychange', () =>
  change(document.visibilityState === 'hidden' ? 'background' : 'active'),
);

export const getAppState = (): AppStateName => current;

export function subscribeToAppState(listener: (state: AppStateName) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
