import type { DisplayMessage } from './chatTypes';

/** A live frame as an open chat needs it. */
export interface LiveMessage {
  /** The message as the conversation holds it now. */
  message: DisplayMessage;
  /** The message as it was before; null for a new one, and the same record when the frame brought nothing new. */
  before: DisplayMessage | null;
}

type Listener = (live: LiveMessage) => void;

const mounted = new Map<number, Set<{ onLiveMessage: Listener }>>();

/**
 * While a chat is on the stack it sends its own queue, and it alone tells the lists about new messages. Gives the
 * function that takes the mark back.
 */
export function markChatMounted(matchId: number, onLiveMessage: Listener = () => {}): () => void {
  const chat = { onLiveMessage };
  const chats = mounted.get(matchId) ?? new Set();
  mounted.set(matchId, chats.add(chat));
  return () => {
    chats.delete(chat);
    if (chats.size === 0 && mounted.get(matchId) === chats) mounted.delete(matchId);
  };
}

export const isChatOpen = (matchId: number): boolean => mounted.has(matchId);

export const listOpenChats = (): number[] => [...mounted.keys()];

export function tellOpenChats(matchId: number, live: LiveMessage): void {
  for (const { onLiveMessage } of mounted.get(matchId) ?? []) onLiveMessage(live);
}
