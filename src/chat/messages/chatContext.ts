import { createContext, use } from 'react';
import type { ChatPerson } from '../chatRouteParams';
import type { DisplayMessage } from '../conversation/chatTypes';

/** What the rows of one chat share. It stays the same while messages come and go, so that no row is drawn for it. */
export interface Chat {
  matchId: number;
  person: ChatPerson;
  openOptions: (message: DisplayMessage) => void;
  openPhoto: (uri: string) => void;
  jumpTo: (messageId: number) => void;
}

export const ChatContext = createContext<Chat | null>(null);

export function useChat(): Chat {
  const chat = use(ChatContext);
  if (!chat) throw new Error('A message is drawn outside of its chat.');
  return chat;
}
