import { AppState } from 'react-native';
import type { AppStateName } from './appStateTypes';

const toName = (state: string | null): AppStateName =>
  state === 'active' || state === 'inactive' || state === 'background' ? state : 'unknown';

export const getAppState = (): AppStateName => toName(AppState.currentState);

export function subscribeToAppState(listener: (state: AppStateName) => void): () => void {
  const subscription = AppState.addEventListener('change', (state) => listener(toName(state)));
  return () => subscription.remove();
}
