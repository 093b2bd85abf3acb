import { createStore } from 'zustand/vanilla';
import { getNetworkState } from '../device/network';
import { isOffline } from '../device/networkTypes';
import { getPremiumInsights, type PremiumInsights } from '../services/api/accountApi';
import { getProfileStatusBundle } from '../services/api/statusBundle';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import { createSingleFlightGate } from '../services/singleFlightGate';
import { getFriendlyInsightsError } from './insightsRules';

/** What the service tells of the last days. */
type InsightsState =
  /** Those of an earlier load stay in sight. */
  { phase: 'loading' | 'ready'; insights: PremiumInsights | null } | { phase: 'failed'; message: string };

const OFFLINE = "You're offline. Dating Insights will refresh automatically when your connection returns.";

/** Holds the insights for one showing of the screen. */
export function createInsights() {
  const store = createStore<InsightsState>(() => ({ phase: 'loading', insights: null }));
  const gate = createSingleFlightGate();
  const fail = (message: string): void => store.setState({ phase: 'failed', message }, true);

  async function ask(): Promise<void> {
    if (await getNetworkState().then(isOffline, () => false)) return fail(OFFLINE);
    // What it brings is published; without it the last known status holds.
    getProfileStatusBundle(true).catch(() => {});
    await settle(getPremiumInsights(), {
      done: (insights) => store.setState({ phase: 'ready', insights }, true),
      failed: (error) => fail(getFriendlyInsightsError(getErrorMessage(error))),
    });
  }

  return {
    store,
    /** One at a time. */
    load(): void {
      if (!gate.tryStart()) return;
      const known = store.getState();
      store.setState({ phase: 'loading', insights: known.phase === 'failed' ? null : known.insights }, true);
      void ask().finally(gate.finish);
    },
  };
}
