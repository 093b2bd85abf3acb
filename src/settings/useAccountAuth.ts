import { useEffect, useState } from 'react';
import {
  getProfileStatusBundle,
  getProfileStatusBundleSnapshot,
  isProfileStatusBundleStale,
  type ProfileStatusBundle,
  subscribeProfileStatusBundle,
} from '../services/api/statusBundle';

export type AccountAuth = ProfileStatusBundle['auth'];

/** Past the cache; null when the service can't be asked. */
export const fetchAccountAuth = (): Promise<AccountAuth | null> =>
  getProfileStatusBundle(true).then(
    ({ auth }) => auth,
    () => null,
  );

/** How the member signs in, as the service last told; null until that is known. */
export function useAccountAuth(): AccountAuth | null {
  const [auth, setAuth] = useState(() => getProfileStatusBundleSnapshot()?.auth ?? null);
  useEffect(() => subscribeProfileStatusBundle((bundle) => setAuth(bundle.auth)), []);
  useEffect(() => {
    if (auth && !isProfileStatusBundleStale()) return;
    // What it brings is published.
    getProfileStatusBundle(auth === null).catch(() => {});
  }, [auth]);
  return auth;
}

/** An address with how it stands; the state stays in one piece on a narrow phone. */
export const describeAddress = (address: string, isVerified: boolean): string =>
  address ? `${address} · ${isVerified ? 'Verified' : 'Not\u00a0verified'}` : 'No email added';
