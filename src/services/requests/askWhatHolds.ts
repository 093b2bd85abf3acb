import { isNotTaken } from './apiErrors';
import { settleWithin } from './settleWithin';

/** Meanwhile the member waits to hear how their change ended; any sooner, a slow network would have them undo it. */
const LIMIT_MS = 15_000;

/**
 * After a change that failed: how the service has it. Without an answer it may have been taken, and another try would undo
 * it. Undefined after a refusal, and when the service doesn't say in time.
 */
export const askWhatHolds = async <State>(error: unknown, ask: () => Promise<State>): Promise<State | undefined> =>
  isNotTaken(error) ? undefined : settleWithin(ask(), LIMIT_MS);
