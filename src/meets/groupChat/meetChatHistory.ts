import type { MeetChatMessage, MeetChatPage } from './groupChatApi';

/** What the phone holds of a group chat, without a hole in it. */
export interface MeetChatHistory {
  /** Oldest first. */
  messages: readonly MeetChatMessage[];
  /** The newest message that came with a page; an own one may be here before those that were written just before it. */
  lastPaged: number;
  /** Leads to what came before; null at the beginning of the chat. */
  older: string | null;
}

export const NO_HISTORY: MeetChatHistory = { messages: [], lastPaged: 0, older: null };

/** A message that comes again unchanged stays the same object: its row isn't drawn again. */
function merge(held: readonly MeetChatMessage[], incoming: readonly MeetChatMessage[]): MeetChatMessage[] {
  const byId = new Map(held.map((message) => [message.id, message]));
  for (const message of incoming) {
    if (JSON.stringify(byId.get(message.id)) !== JSON.stringify(message)) byId.set(message.id, message);
  }
  return [...byId.values()].sort((one, other) => one.id - other.id);
}

/** Adds a message that was just sent. One that is older than all that is held comes with its own page. */
export const withMessage = (held: MeetChatHistory, message: MeetChatMessage): MeetChatHistory =>
  held.older && message.id < (held.messages[0]?.id ?? 0)
    ? held
    : { ...held, messages: merge(held.messages, [message]) };

/** Adds the newest page. When so much was written that it doesn't reach the held messages, these are left behind. */
export function withNewestPage(held: MeetChatHistory, { items, next_cursor }: MeetChatPage): MeetChatHistory {
  const ids = items.map(({ id }) => id);
  const newest = Math.max(0, ...ids);
  const isJoined = Math.min(...ids) <= held.lastPaged;
  return {
    messages: merge(isJoined ? held.messages : held.messages.filter(({ id }) => id > newest), items),
    lastPaged: Math.max(held.lastPaged, newest),
    older: isJoined ? held.older : next_cursor,
  };
}

/** A page that was asked for before its place was left behind no longer fits. */
export const withOlderPage = (held: MeetChatHistory, asked: string, page: MeetChatPage): MeetChatHistory =>
  held.older === asked ? { ...held, messages: merge(held.messages, page.items), older: page.next_cursor } : held;
