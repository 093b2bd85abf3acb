const MIN_GAP_MS = 4_000;

export interface ProfileTabSources {
  /** Brings the service's word on profile and verification. */
  onRefreshProfile: (options: { forceStatusBundle: boolean }) => Promise<void>;
  onRefreshLocation: (options: { force: boolean }) => Promise<void>;
}

/** One refresh at a time, and quiet ones not too often. Neither rejects. */
export function createProfileTabRefresh({ onRefreshProfile, onRefreshLocation }: ProfileTabSources) {
  let startedAt = 0;
  let isRunning = false;
  const refresh = async (force: boolean): Promise<void> => {
    if (isRunning || (!force && Date.now() - startedAt < MIN_GAP_MS)) return;
    isRunning = true;
    startedAt = Date.now();
    await Promise.all([onRefreshProfile({ forceStatusBundle: force }), onRefreshLocation({ force })]).catch(() => {});
    isRunning = false;
  };
  return { quietly: () => void refresh(false), byPull: () => refresh(true) };
}
