/** Null while the phone doesn't know yet. */
export interface NetworkState {
  isConnected: boolean | null;
  isInternetReachable: boolean | null;
  /** "wifi", "cellular" and others. */
  type: string;
  /** The member pays for what is transferred, or has little of it. */
  isConnectionExpensive: boolean | null;
}
