import { isRecent } from '../device/isRecent';

const MIN_GAP_MS = 4_000;

export interface ProfileTabSources {
  /** Brings the service's word on profile and verification. */
  onRefreshProfile: (options: { forceStatusBundle: boolean }) => Promise<void>;
  onRefreshLocation: (options: { force: boolean }) => Promise<void>;
}

/** One refresh at a time, and quiet ones not too often. Neither rejects. */
export function createProfileTabRefresh({ onRefreshProfile, onRefreshLocation }: ProfileTabSources) {
  let startedAt = 0;
  let running: Promise<void> | null = null;
  const refresh = async (force: boolean): Promise<void> => {
    startedAt = Date.now();
    await Promise.all([onRefreshProfile({ forceStatusBundle: force }), onRefreshLocation({ force })]).catch(() => {});
    running = null;
  };
  return {
    quietly(): void {
      if (!running && !isRecent(startedAt, MIN_GAP_MS)) running = refresh(false);
    },
    async byPull(): Promise<void> {
      // A quiet one asks for less.
      await running;
      running ??= refresh(true);
      await running;
    },
  };
}
