/** Plays the part of the shell for two phones that only chat. */
import {
  forgetChatConversation,
  ingestChatReactionEvent,
  ingestChatSocketEvent,
  prewarmChatMessageCache,
} from '../src/chat/conversation/chatEngine';
import { getHeldMessages } from '../src/chat/conversation/conversations';
import { displayToLocal } from '../src/chat/conversation/messageRows';
import { loadMessages, saveMessages } from '../src/chat/conversation/messagesStore';
import { openChat, sendOwnMessage } from '../src/chat/conversation/openChat';
import { flushQueuedChatMessagesInBackground, startChatOutboxBackgroundFlush } from '../src/chat/outbox/outboxFlush';
import { listQueuedChatMatchIds } from '../src/chat/outbox/outboxStore';
import { saveSession } from '../src/services/session/sessionStore';
import { loginUser } from '../src/services/session/signInCalls';
import { addWsHandler } from '../src/services/webSocket';

const lab = {
  async signIn(email: string, password: string): Promise<void> {
    await saveSession(await loginUser(email, password));
  },
  start(matchId: number): void {
    addWsHandler((frame) => {
      if (frame.type === 'ws_open') void prewarmChatMessageCache(matchId).catch(() => {});
      if (frame.type === 'match_removed') forgetChatConversation(matchId);
      ingestChatSocketEvent(frame);
      ingestChatReactionEvent(frame);
    });
    startChatOutboxBackgroundFlush();
  },
  /** A long past, as if the phone had been there. */
  store(matchId: number, rows: readonly { id: number; isOwn: boolean; body: string; at: string }[]): void {
    const message = { message_type: 'text', media_width: null, media_height: null };
    saveMessages(
      matchId,
      rows.map(({ id, isOwn, body, at }) =>
        displayToLocal(matchId, {
          ...message,
          ...{ id, body, sender: isOwn ? 'me' : 'them', created_at: at, delivered_at: at, read_at: at },
        }),
      ),
    );
  },
  /** From here on the chat sends its queue itself, not the background. */
  open: (matchId: number): void => void openChat(matchId),
  async send(matchId: number, body: string): Promise<void> {
    await sendOwnMessage(matchId, { body });
    void flushQueuedChatMessagesInBackground();
  },
  /** Own texts that the service doesn't have yet end with a question mark. */
  shown: (matchId: number): string[] =>
    (getHeldMessages(matchId) ?? []).map(({ body, sender, id }) => `${sender}: ${body}${id < 0 ? '?' : ''}`),
  stored: (matchId: number): string[] => loadMessages(matchId).map(({ body, sender }) => `${sender}: ${body}`),
  listQueuedChatMatchIds,
};

declare global {
  var chatLab: typeof lab;
}
globalThis.chatLab = lab;
