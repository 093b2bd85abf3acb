import { createStore, type StoreApi } from 'zustand/vanilla';
import { getNetworkState } from '../device/network';
import { isOffline } from '../device/networkTypes';
import { getPremiumInsights, type PremiumInsights } from '../services/api/accountApi';
import { getProfileStatusBundle } from '../services/api/statusBundle';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import { getFriendlyInsightsError } from './insightsRules';

/** What the service tells of the last days. */
type InsightsState =
  /** Those of an earlier load stay in sight. */
  { phase: 'loading' | 'ready'; insights: PremiumInsights | null } | { phase: 'failed'; problem: string };

const OFFLINE = "You're offline. Dating Insights will refresh automatically when your connection returns.";

export interface Insights {
  state: StoreApi<InsightsState>;
  memory: { isLoading: boolean };
}

export const openInsights = (): Insights => ({
  state: createStore<InsightsState>(() => ({ phase: 'loading', insights: null })),
  memory: { isLoading: false },
});

/** One load at a time. */
export async function loadInsights({ state, memory }: Insights): Promise<void> {
  if (memory.isLoading) return;
  memory.isLoading = true;
  const known = state.getState();
  state.setState({ phase: 'loading', insights: known.phase === 'failed' ? null : known.insights }, true);
  await ask(state);
  memory.isLoading = false;
}

async function ask(state: StoreApi<InsightsState>): Promise<void> {
  const fail = (problem: string): void => state.setState({ phase: 'failed', problem }, true);
  if (await getNetworkState().then(isOffline, () => false)) return fail(OFFLINE);
  // What it brings is published; without it the last known status holds.
  getProfileStatusBundle(true).catch(() => {});
  await settle(getPremiumInsights(), {
    done: (insights) => state.setState({ phase: 'ready', insights }, true),
    failed: (error) => fail(getFriendlyInsightsError(getErrorMessage(error))),
  });
}
