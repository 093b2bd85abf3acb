import { createStore } from 'zustand/vanilla';
import { quietly } from '../../device/localStore';
import {
  type AuthSessionScope,
  getCurrentAuthSessionScope,
  isAuthSessionScopeCurrent,
} from '../../services/session/authScope';
import type { DisplayMessage } from './chatTypes';
import { displayToLocal, localToDisplay } from './messageRows';
import { dedupeMessagesForRender, getOldestServerMessageId, sortedList } from './messageRules';
import { loadMessages, loadUnsentMessages, saveMessages } from './messagesStore';
import { writeAgainSoon } from './writeAgain';

/** How many messages a chat opens with. */
export const NEWEST_COUNT = 200;

export type Messages = readonly DisplayMessage[];

export type Conversation =
  /** Oldest first, each message once. */
  { phase: 'held'; messages: Messages } | { phase: 'ended' };

/** The one home of all messages in memory, by match id. An open chat draws its entry. */
export const conversations = createStore<ReadonlyMap<number, Conversation>>(() => new Map());

/**
 * The stamp of work on a conversation. What comes back after a wait counts only while the same account is signed in
 * and the conversation hasn't ended since, not even to begin anew.
 */
export interface ChatWork {
  readonly matchId: number;
  readonly scope: AuthSessionScope;
  readonly life: object;
}

const lives = new Map<number, object>();

/** Null while nobody is signed in. */
export function beginChatWork(matchId: number): ChatWork | null {
  const scope = getCurrentAuthSessionScope();
  if (!scope) return null;
  const life = lives.get(matchId) ?? {};
  lives.set(matchId, life);
  return { matchId, scope, life };
}

export const isChatWorkCurrent = ({ matchId, scope, life }: ChatWork): boolean =>
  lives.get(matchId) === life && isAuthSessionScopeCurrent(scope);

export const isChatEnded = (matchId: number): boolean => conversations.getState().get(matchId)?.phase === 'ended';

/** Null when the conversation isn't in memory. */
export function getHeldMessages(matchId: number): Messages | null {
  const conversation = conversations.getState().get(matchId);
  return conversation?.phase === 'held' ? conversation.messages : null;
}

/** Messages are never changed in place: one that was written needs no second write. */
const written = new WeakSet<DisplayMessage>();

/** False while the disk refuses some of what is in memory. */
export const isConversationStored = (matchId: number): boolean =>
  getHeldMessages(matchId)?.every((message) => written.has(message)) ?? false;

/** The messages in memory, else the newest that are stored, with every unsent one, however old. */
export function readChatMessages(matchId: number): Messages {
  const held = getHeldMessages(matchId);
  if (held) return held;
  const stored =
    quietly(() => {
      const newest = loadMessages(matchId).filter(({ id }) => id > 0);
      return [...newest, ...loadUnsentMessages(matchId)].map(localToDisplay);
    }) ?? [];
  for (const message of stored) written.add(message);
  return sortedList(stored);
}

/** Stored messages that are older than those in memory: one page, or all down to a wanted one, if it is there. */
function readOlder(matchId: number, beforeId: number, downTo?: number): DisplayMessage[] {
  if (downTo !== undefined && loadMessages(matchId, 1, downTo + 1)[0]?.id !== downTo) return [];
  const older: DisplayMessage[] = [];
  for (let oldest = beforeId; ; ) {
    const page = loadMessages(matchId, downTo === undefined ? NEWEST_COUNT : 2000, oldest).map(localToDisplay);
    older.push(...page);
    // By id: a page is in the order of time.
    oldest = page.reduce((lowest, { id }) => Math.min(lowest, id), oldest);
    if (downTo === undefined || page.length === 0 || oldest <= downTo) return older;
  }
}

/** False when the store has nothing to add. */
export function showOlderStored(work: ChatWork, downTo?: number): boolean {
  const { matchId } = work;
  const beforeId = getOldestServerMessageId(readChatMessages(matchId));
  if (!beforeId) return false;
  const older = quietly(() => readOlder(matchId, beforeId, downTo)) ?? [];
  for (const message of older) written.add(message);
  return older.length > 0 && changeChatMessages(work, (messages) => [...older, ...messages]);
}

/** Lets go of what was read far up in a chat that closes. */
export function releaseOlderMessages(matchId: number): void {
  const messages = getHeldMessages(matchId);
  if (!messages || messages.length <= NEWEST_COUNT) return;
  const newest = messages.length - NEWEST_COUNT;
  const kept = messages.filter((message, index) => index >= newest || message.id < 0 || !written.has(message));
  setConversation(matchId, { phase: 'held', messages: kept });
}

/**
 * The only way to change a conversation: on the disk first, then for those who watch. False, and nothing is changed,
 * when the work is stale or the conversation has ended.
 */
export function changeChatMessages(work: ChatWork, change: (messages: Messages) => Messages): boolean {
  const { matchId } = work;
  if (!isChatWorkCurrent(work) || isChatEnded(matchId)) return false;
  const before = readChatMessages(matchId);
  const after = dedupeMessagesForRender(sortedList(change(before)));
  const isUnchanged = after.length === before.length && after.every((message, index) => message === before[index]);
  if (isUnchanged && getHeldMessages(matchId)) return true;
  const messages = isUnchanged ? before : after;
  writeNew(matchId, messages);
  setConversation(matchId, { phase: 'held', messages });
  return true;
}

function writeNew(matchId: number, messages: Messages): void {
  const unwritten = messages.filter((message) => !written.has(message));
  try {
    saveMessages(
      matchId,
      unwritten.map((message) => displayToLocal(matchId, message)),
    );
    for (const message of unwritten) written.add(message);
  } catch {
    // The chat goes on in memory.
    writeRefusedSoon();
  }
}

const writeRefusedSoon = writeAgainSoon(() => {
  for (const matchId of conversations.getState().keys()) writeNew(matchId, getHeldMessages(matchId) ?? []);
});

function setConversation(matchId: number, conversation: Conversation | null): void {
  const next = new Map(conversations.getState());
  if (conversation) next.set(matchId, conversation);
  else next.delete(matchId);
  conversations.setState(next, true);
}

/** Ends a conversation: nothing that is under way can write to it any more. */
export function endConversation(matchId: number): void {
  lives.delete(matchId);
  setConversation(matchId, { phase: 'ended' });
}

/** Work begun before the end stays stale. */
export function markChatConversationActive(matchId: number): void {
  if (isChatEnded(matchId)) setConversation(matchId, null);
}

export function dropAllConversations(): void {
  lives.clear();
  conversations.setState(new Map(), true);
}
