import { clearMessageReactionRest, fetchMessage, setMessageReactionRest } from '../../services/api/messagesApi';
import { inTurn } from '../../services/inTurn';
import { orWhatHolds } from '../../services/requests/askWhatHolds';
import { getErrorMessage } from '../../services/requests/errorText';
import type { DisplayMessage, MessageReaction } from './chatTypes';
import { beginChatWork, type ChatWork, changeChatMessages, isChatWorkCurrent, readChatMessages } from './conversations';
import { applyOwnReaction, normalizeReactions } from './reactionRules';

/** A message whose reaction the member is changing. */
interface Choice {
  chosen: string | null;
  /** The member's reaction as the service last had it. */
  confirmed: string | null;
}

const choices = new Map<string, Choice>();

const ownEmoji = (reactions: readonly MessageReaction[] | null | undefined): string | null =>
  reactions?.find(({ mine }) => mine)?.emoji ?? null;

/**
 * Sets, changes or, with null or the same emoji again, takes back the member's reaction. It shows at once; of several
 * quick choices the last one stands, whatever becomes of the requests before it. Gives what to tell the member when it
 * failed, else null.
 */
export async function reactToMessage(matchId: number, messageId: number, emoji: string | null): Promise<string | null> {
  const work = beginChatWork(matchId);
  const message = readChatMessages(matchId).find(({ id }) => id === messageId);
  if (!work || !message || messageId <= 0 || message.message_type === 'system') return null;
  const key = `chat_reaction:${matchId}:${messageId}`;
  const shown = ownEmoji(message.reactions);
  const choice: Choice = {
    chosen: emoji === shown ? null : emoji,
    confirmed: choices.has(key) ? (choices.get(key)?.confirmed ?? null) : shown,
  };
  choices.set(key, choice);
  showOwnReaction(work, messageId, choice.chosen);

  return inTurn(key, async () => {
    const isLast = () => choices.get(key) === choice;
    try {
      if (!isLast() || !isChatWorkCurrent(work)) return null;
      const { chosen } = choice;
      const reply = await orWhatHolds(
        chosen ? setMessageReactionRest(matchId, messageId, chosen) : clearMessageReactionRest(matchId, messageId),
        () => fetchMessage(matchId, messageId),
        ({ reactions }) => ownEmoji(normalizeReactions(reactions)) === chosen,
      );
      const latest = choices.get(key);
      if (latest) latest.confirmed = chosen;
      if (isLast()) {
        patchMessage(work, messageId, (held) => ({
          reactions: normalizeReactions(reply.reactions),
          reactions_changed_at: reply.reactions_changed_at ?? held.reactions_changed_at ?? null,
        }));
      }
      return null;
    } catch (error) {
      if (!isLast()) return null;
      showOwnReaction(work, messageId, choice.confirmed);
      return getErrorMessage(error) || "We couldn't update your reaction. Please try again.";
    } finally {
      if (isLast()) choices.delete(key);
    }
  });
}

const patchMessage = (
  work: ChatWork,
  messageId: number,
  change: (message: DisplayMessage) => Partial<DisplayMessage>,
): boolean =>
  changeChatMessages(work, (messages) =>
    messages.map((message) => (message.id === messageId ? { ...message, ...change(message) } : message)),
  );

const showOwnReaction = (work: ChatWork, messageId: number, emoji: string | null): boolean =>
  patchMessage(work, messageId, ({ reactions }) => ({ reactions: applyOwnReaction(reactions, emoji) }));
