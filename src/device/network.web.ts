/*
 * Derives the network state from `navigator.onLine`, the one thing asked of the browser, and reads
 * it afresh for each answer and each event.
 */
import type { NetworkState } from './networkTypes';

/**
 * Online always reads as "wifi" at no cost, so "cellular" and null never come from here.
 */
const state = (): NetworkState => ({
  isConnected: navigator.onLine,
  isInternetReachable: navigator.onLine,
  type: navigator.onLine ? 'wifi' : 'none',
  isConnectionExpensive: false,
});

export const getNetworkState = async (): Promise<NetworkState> => state();

export function subscribeToNetwork(listener: (state: NetworkState) => void): () => void {
  const report = () => listener(state());
  report();
  window.addEventListener('online', report);
  window.addEventListener('offline', report);
  return () => {
    window.removeEventListener('online', report);
    window.removeEventListener('offline', report);
  };
}
