import { emitMatchmakingEvent } from '../../app/matchmakingBus';
import { markRead } from '../../services/api/messagesApi';
import { patchMatchSummary } from './chatSummary';
import { beginChatWork, changeChatMessages, getHeldMessages } from './conversations';
import { shouldApplyConversationReadReceipt } from './socketMessage';

/** Tells the service that the member has seen what the other person wrote. Rejects when it didn't hear of it. */
export async function markConversationSeen(matchId: number): Promise<void> {
  const work = beginChatWork(matchId);
  const isUnseen = ({ sender, read_at }: { sender: string; read_at: string | null }) => sender === 'them' && !read_at;
  const unseen = new Set(getHeldMessages(matchId)?.flatMap((message) => (isUnseen(message) ? [message.id] : [])));
  if (!work || unseen.size === 0) return;
  await markRead(matchId);
  const seenAt = new Date().toISOString();
  const isCurrent = changeChatMessages(work, (messages) =>
    messages.map((message) =>
      unseen.has(message.id) && isUnseen(message)
        ? { ...message, read_at: seenAt, delivered_at: message.delivered_at ?? seenAt }
        : message,
    ),
  );
  if (!isCurrent) return;
  patchMatchSummary(matchId, { unread: 0 });
  emitMatchmakingEvent({ type: 'unread_changed', matchId });
}

/** The other person has seen everything that was written up to this time. */
export function applyReadReceipt(matchId: number, readAt: string): void {
  const work = beginChatWork(matchId);
  if (!work || !getHeldMessages(matchId)) return;
  changeChatMessages(work, (messages) =>
    messages.map((message) =>
      shouldApplyConversationReadReceipt(message, readAt)
        ? { ...message, read_at: readAt, delivered_at: message.delivered_at ?? readAt }
        : message,
    ),
  );
}
