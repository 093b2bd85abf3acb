/*
 * Asks NetInfo for the state of the connection, once or as a subscription, and passes both kinds
 * of answer through the same mapping, so that callers meet only the app's own `NetworkState`.
 */
import NetInfo, { type NetInfoState } from '@react-native-community/netinfo';
import type { NetworkState } from './networkTypes';

/**
 * `details` can be null, as it is without a connection; the cost is then null, meaning unknown,
 * and not false.
 */
const toNetworkState = ({ isConnected, isInternetReachable, type, details }: NetInfoState): NetworkState => ({
  isConnected,
  isInternetReachable,
  type,
  isConnectionExpensive: details?.isConnectionExpensive ?? null,
});

export const getNetworkState = async (): Promise<NetworkState> => toNetworkState(await NetInfo.fetch());

/** Reports the current state at once, then each change. */
export const subscribeToNetwork = (listener: (state: NetworkState) => void): (() => void) =>
  NetInfo.addEventListener((state) => listener(toNetworkState(state)));
