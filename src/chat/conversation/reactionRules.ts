import { isJsonRecord } from '../../services/jsonRecord';
import type { MessageReaction } from './chatTypes';

/** The reactions, in the order in which they are offered. */
export const CHAT_REACTION_EMOJIS = ['\u2764\uFE0F', '\u{1F602}', '\u{1F62E}', '\u{1F622}', '\u{1F525}', '\u{1F440}'];

type Reactions = readonly MessageReaction[] | null | undefined;

export function normalizeReactions(value: unknown): MessageReaction[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((entry) => {
    if (!isJsonRecord(entry) || typeof entry.emoji !== 'string' || !entry.emoji) return [];
    const count = Number(entry.count);
    return Number.isFinite(count) && count > 0 ? [{ emoji: entry.emoji, count, mine: Boolean(entry.mine) }] : [];
  });
}

/** The reactions as they will be once the member's choice is known; null takes the member's reaction back. */
export function applyOwnReaction(reactions: Reactions, emoji: string | null): MessageReaction[] {
  const others = (reactions ?? []).flatMap((reaction) => {
    if (!reaction.mine) return [reaction];
    return reaction.count > 1 ? [{ ...reaction, count: reaction.count - 1, mine: false }] : [];
  });
  if (!emoji) return others;
  if (!others.some((reaction) => reaction.emoji === emoji)) return [...others, { emoji, count: 1, mine: true }];
  return others.map((reaction) =>
    reaction.emoji === emoji ? { emoji, count: reaction.count + 1, mine: true } : reaction,
  );
}

/** Equal for equal lists. */
export const reactionsKey = (reactions: Reactions): string =>
  (reactions ?? []).map(({ emoji, count, mine }) => `${emoji}:${count}:${mine ? 1 : 0}`).join('|');
