import type { StoreApi } from 'zustand/vanilla';
import { openDraft } from '../services/draft';
import { textsByName } from '../services/requests/replyShapes';

export const MESSAGE_MAX_LENGTH = 2000;

export interface MessageDraft {
  state: StoreApi<{ text: string; clientId: string }>;
  write: (text: string) => void;
  /** The message has arrived. */
  finish: () => void;
}

/**
 * A message that is being written, kept on the phone until it has arrived. Each try to send it carries the same client
 * id, also after a restart: that is how the service knows a message that it already has.
 */
export function openMessageDraft(name: string, idPrefix: string): MessageDraft {
  const { state, change, finish } = openDraft(`livoza_message_draft_v1:${name}:`, {
    read: textsByName,
    blank: () => ({
      text: '',
      clientId: `${idPrefix}-${Date.now()}-${Math.random().toString(36).slice(2, 10)}`,
    }),
    isWritten: ({ text }) => text !== '',
  });
  return { state, write: (text) => change({ text }), finish };
}
