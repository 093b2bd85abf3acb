import { getNetworkState } from '../../device/network';
import { isNotTaken } from './apiErrors';
import { settleWithin } from './settleWithin';

/** Meanwhile the member waits to hear how their change ended; any sooner, a slow network would have them undo it. */
const LIMIT_MS = 15_000;

/** Without any network. What Android can't check may work all the same. */
export const isDisconnected = (): Promise<boolean> =>
  getNetworkState().then(
    ({ isConnected }) => isConnected === false,
    () => false,
  );

/** Android sends a call again by itself when the connection breaks: the answer to the second one may be "done already". */
const CONFLICT = 409;

/**
 * After a change that failed: how the service has it. Without an answer it may have been taken, and another try would undo
 * it. Undefined after any other refusal, without a network, and when the service doesn't say in time.
 */
export async function askWhatHolds<State>(error: unknown, ask: () => Promise<State>): Promise<State | undefined> {
  if (isNotTaken(error) && error.status !== CONFLICT) return undefined;
  if (await isDisconnected()) return undefined;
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
