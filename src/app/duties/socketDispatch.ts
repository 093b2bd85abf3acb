/*
 * Routes each frame of the live connection by its type to the chat engine, the matchmaking bus or
 * the notification handler. Types without a case are dropped.
 */
import {
  forgetChatConversation,
  ingestChatReactionEvent,
  ingestChatSocketEvent,
} from '../../chat/conversation/chatEngine';
import { toFiniteNumber } from '../../services/finiteNumber';
import { emitMatchmakingEvent } from '../../services/matchmakingBus';
import { addWsHandler, removeWsHandler } from '../../services/webSocket';
import type { WsEvent } from '../../services/webSocketRules';
import { handleNotificationData } from '../notifications/notificationHandlers';

/** Passes live news on. The chat engine comes first, so that whoever reloads on an event finds the message there. */
export function dispatchSocketEvent(frame: WsEvent): void {
  // Text and numbers both do: '42' gives 42. An unusable id gives undefined, and the events below
  // still go out with it.
  const matchId = toFiniteNumber(frame.match_id);
  switch (frame.type) {
    case 'message_reaction':
      // No event follows, so nobody on the bus reloads for a reaction.
      ingestChatReactionEvent(frame);
      break;
    case 'message':
    case 'message_sent':
      ingestChatSocketEvent(frame);
      emitMatchmakingEvent({ type: 'unread_changed', matchId });
      break;
    case 'messages_read':
      emitMatchmakingEvent({ type: 'unread_changed', matchId });
      break;
    case 'match_removed':
      // Forgotten before the event, so that listeners no longer find the conversation.
      if (matchId !== undefined) forgetChatConversation(matchId);
      emitMatchmakingEvent({ type: 'match_removed', matchId });
      break;
    case 'photo_rejected':
      void handleNotificationData(frame);
      break;
  }
}

/** Opens the live connection as well. */
export function followSocket(): () => void {
  // Removal needs this same function, so it isn't wrapped.
  addWsHandler(dispatchSocketEvent);
  return () => removeWsHandler(dispatchSocketEvent);
}
