import { createListeners } from '../../services/listeners';

/** News of a conversation for the lists around it. */
export interface ChatActivityEvent {
  /**
   * "message_local" is shown already, but the service doesn't have it yet; "message_deleted" was the last one, and tells
   * of the one before it, or of none; "messages_seen" tells of no message, only how many are still unread.
   */
  type: 'message_local' | 'message_sent' | 'message_received' | 'message_deleted' | 'messages_seen';
  matchId: number;
  lastMessage: string;
  createdAt?: string | null;
  /** When absent, the listener keeps its own count: an own message says nothing of what the other has written. */
  unread?: number | 'one more';
}

const listeners = createListeners<[ChatActivityEvent]>();

export const onChatActivity = listeners.add;
export const emitChatActivity = listeners.tell;
