import { subscribeToNetwork } from './network';
import { isOffline } from './networkTypes';

/** Tells each time that the network is back, so that what failed can be tried again. Gives what ends it. */
export function onBackOnline(tell: () => void): () => void {
  let wasOffline = false;
  return subscribeToNetwork((network) => {
    const isBack = wasOffline && !isOffline(network);
    wasOffline = isOffline(network);
    if (isBack) tell();
  });
}

/** Tells at each report of a network that can be used: what failed over a bad one may come over the next. */
export const onUsableNetwork = (tell: () => void): (() => void) =>
  subscribeToNetwork(({ isConnected, isInternetReachable }) => {
    if (isConnected && isInternetReachable !== false) tell();
  });
