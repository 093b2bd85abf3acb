import { isJsonRecord } from '../../services/jsonRecord';
import { getErrorMessage } from '../../services/requests/errorText';

const NETWORK_WORDS = [
  'network request failed',
  'failed to fetch',
  'load failed',
  'network error',
  'cannot reach the server',
  'check your connection',
];

/** The request never came back with an answer. */
export function isNetworkIssue(error: unknown): boolean {
  const message = getErrorMessage(error).toLowerCase();
  return NETWORK_WORDS.some((words) => message.includes(words));
}

export function getErrorStatus(error: unknown): number | null {
  const status = isJsonRecord(error) ? error.status : null;
  return typeof status === 'number' && status !== 0 ? status : null;
}
