import { useEffect, useState } from 'react';
import { getProfileStatusBundleSnapshot, subscribeProfileStatusBundle } from '../services/api/statusBundle';
import { getVerificationStatusFromBundle, type VerificationStatus } from './ownProfileDisplay';

/** Null until the service has said it once. */
export function useVerificationStatus(): VerificationStatus | null {
  const [status, setStatus] = useState(() => {
    const bundle = getProfileStatusBundleSnapshot();
    return bundle && getVerificationStatusFromBundle(bundle);
  });
  useEffect(() => subscribeProfileStatusBundle((bundle) => setStatus(getVerificationStatusFromBundle(bundle))), []);
  return status;
}
