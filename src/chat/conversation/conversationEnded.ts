import { isJsonRecord } from '../../services/jsonRecord';

export const CONVERSATION_ENDED_MESSAGE = 'This conversation has ended';

const ENDED_DETAILS: Readonly<Record<number, readonly string[]>> = {
  400: ['match is no longer active', 'match not found'],
  403: ['user blocked'],
  404: ['match not found'],
  409: ['match is no longer active', 'match not found'],
  410: ['match is no longer active', 'match not found'],
};

export function isConversationEndedResponse(status: unknown, detail: unknown): boolean {
  const words = typeof detail === 'string' ? detail.trim().toLowerCase() : '';
  return ENDED_DETAILS[Number(status)]?.includes(words.replace(/[.!]+$/, '')) ?? false;
}

/** A failed load carries the service's words as `detail`, a failed send as its message. */
export function isConversationEndedError(error: unknown): boolean {
  if (!isJsonRecord(error)) return false;
  return isConversationEndedResponse(error.status, error.detail ?? error.message);
}
