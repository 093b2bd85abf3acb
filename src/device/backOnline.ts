import { subscribeToNetwork } from './network';
import { isOffline } from './networkTypes';

/** For what failed without a network: tells each time that it is back, until the returned function is called. */
export function onBackOnline(tell: () => void): () => void {
  let wasOffline = false;
  return subscribeToNetwork((network) => {
    const isBack = wasOffline && !isOffline(network);
    wasOffline = isOffline(network);
    if (isBack) tell();
  });
}
