import { getNetworkState } from '../../device/network';
import { isOffline } from '../../device/networkTypes';
import { isNotTaken } from './apiErrors';
import { settleWithin } from './settleWithin';

/** Meanwhile the member waits to hear how their change ended; any sooner, a slow network would have them undo it. */
const LIMIT_MS = 15_000;

/**
 * After a change that failed: how the service has it. Without an answer it may have been taken, and another try would undo
 * it. Undefined after a refusal, without a network, and when the service doesn't say in time.
 */
export async function askWhatHolds<State>(error: unknown, ask: () => Promise<State>): Promise<State | undefined> {
  if (isNotTaken(error) || (await getNetworkState().then(isOffline, () => false))) return undefined;
  return settleWithin(ask(), LIMIT_MS);
}

/** The reply to a change. Where only that was lost, what the service has made of the change takes its place. */
export async function orWhatHolds<Reply, State>(
  change: Promise<Reply>,
  ask: () => Promise<State | null | undefined>,
  isMade: (state: State) => boolean,
): Promise<Reply | State> {
  try {
    return await change;
  } catch (error) {
    const now = await askWhatHolds(error, ask);
    if (!now || !isMade(now)) throw error;
    return now;
  }
}
