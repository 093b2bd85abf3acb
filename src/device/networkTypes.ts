/** Null while the phone doesn't know yet. */
export interface NetworkState {
  isConnected: boolean | null;
  isInternetReachable: boolean | null;
  /** "wifi", "cellular" and others. */
  type: string;
  /** The member pays for what is transferred, or has little of it. */
  isConnectionExpensive: boolean | null;
}

/** Certainly so: an answer that the phone doesn't know yet counts as a connection. */
export const isOffline = ({ isConnected, isInternetReachable }: NetworkState): boolean =>
  isConnected === false || isInternetReachable === false;
