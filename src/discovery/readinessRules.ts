/** Whether the service lets the member's profile like and pass. */
interface Readiness {
  canInteract: boolean;
}

export type ReadinessRefreshAction = 'load_feed' | 'force_status_bundle';

/** A profile that may not interact gets no feed: first ask whether that has changed. */
export const resolveReadinessRefreshAction = ({ canInteract }: Readiness): ReadinessRefreshAction =>
  canInteract ? 'load_feed' : 'force_status_bundle';

export const shouldForceStatusBundleRefreshOnFocus = ({ canInteract, isStale }: Readiness & { isStale: boolean }) =>
  isStale || !canInteract;
