import type { CommunicationMessage, CommunicationThreadDetail } from '../services/api/inboxApi';
import { readServiceTime } from '../services/serviceTime';

/** The thread as it is now. What the incoming one lacks stays: messages, and the buttons that only some replies carry. */
export function mergeCommunicationThreadDetail(
  shown: CommunicationThreadDetail | null,
  incoming: CommunicationThreadDetail,
): CommunicationThreadDetail {
  if (shown?.id !== incoming.id) return incoming;
  const messages = new Map([...shown.messages, ...incoming.messages].map((message) => [message.id, message]));
  return {
    ...shown,
    ...incoming,
    messages: [...messages.values()].sort((one, other) => timeOf(one) - timeOf(other) || one.id - other.id),
  };
}

const timeOf = ({ created_at }: CommunicationMessage): number => readServiceTime(created_at)?.getTime() ?? 0;
