import { createStore, type StoreApi } from 'zustand/vanilla';
import { inTurn } from '../../services/inTurn';
import { getErrorMessage } from '../../services/requests/errorText';
import { whileSameMember } from '../../services/session/sameMember';
import {
  type EventGroupChat,
  fetchMeetChatMessages,
  findEventGroupChat,
  type MeetChatMessage,
  sendMeetChatMessage,
} from './groupChatApi';
import { type MeetChatHistory, NO_HISTORY, withMessage, withNewestPage, withOlderPage } from './meetChatHistory';
import {
  NOTHING_WRITTEN,
  type OwnMeetWriting,
  restoreOwnWriting,
  saveOwnWriting,
  type UnsentMeetMessage,
} from './unsentMeetMessages';

const POLL_MS = 5000;

interface MeetChatState extends OwnMeetWriting {
  /** Nothing can be written before it is found; it opens to those whose place is confirmed. */
  chat: EventGroupChat | null;
  history: MeetChatHistory;
  /** The member sees the chat for the first time. */
  isOpening: boolean;
  /** Why the chat can't be read. */
  problem: string | null;
  /** Why the last message didn't leave; it says nothing once all have arrived. */
  sendProblem: string | null;
}

export interface MeetChat {
  eventId: number;
  owner: string;
  state: StoreApi<MeetChatState>;
  memory: {
    /** The service was asked for the chat since the screen was opened. */
    isLookedUp: boolean;
    opening: Promise<void> | null;
    newest: Promise<void> | null;
    older: Promise<void> | null;
    /** An older page that the reader waits for didn't come. */
    isOlderMissing: boolean;
  };
  isSameMember: () => boolean;
}

export const NOT_CONFIRMED = 'The group chat opens once your place is confirmed.';

/** What the member is told below the newest message. */
export function chatProblem({ chat, isOpening, problem, sendProblem, unsent }: MeetChatState): string | null {
  if (problem) return problem;
  if (!chat) return isOpening ? null : NOT_CONFIRMED;
  return unsent.some(({ isSending }) => !isSending) ? sendProblem : null;
}

/** The chat that was open last, and those in which a message is still on its way: it must find them again. */
let held: readonly MeetChat[] = [];

const isOnItsWay = ({ isSending }: UnsentMeetMessage): boolean => isSending;

export function openMeetChat(eventId: number, owner: string): MeetChat {
  const known = held.find((one) => one.eventId === eventId && one.owner === owner && one.isSameMember());
  held = held.filter((one) => one === known || (one.isSameMember() && one.state.getState().unsent.some(isOnItsWay)));
  if (known) {
    known.memory.isLookedUp = false;
    return known;
  }
  const view: MeetChat = {
    eventId,
    owner,
    state: createStore(() => ({
      ...NOTHING_WRITTEN,
      chat: null,
      history: NO_HISTORY,
      isOpening: true,
      problem: null,
      sendProblem: null,
    })),
    memory: { isLookedUp: false, opening: null, newest: null, older: null, isOlderMissing: false },
    isSameMember: whileSameMember(),
  };
  held = [...held, view];
  void restoreOwnWriting(eventId, (stored) => {
    const { draft, unsent, history } = view.state.getState();
    write(view, { draft: draft || stored.draft, unsent: [...stored.unsent, ...unsent] });
    // The chat may have been faster.
    takeIn(view, history.messages, (held) => held);
  });
  return view;
}

/** Each change is written at once, so that nothing is lost with the app. */
function write(view: MeetChat, change: Partial<OwnMeetWriting>): void {
  if (!view.isSameMember()) return;
  view.state.setState(change);
  void saveOwnWriting(view.eventId, view.state.getState());
}

/** Looks for what is new until the returned function is called. */
export function followMeetChat(view: MeetChat): () => void {
  void loadMeetChat(view);
  const timer = setInterval(() => {
    if (!view.state.getState().chat || view.memory.opening) return;
    loadNewest(view).catch(() => {});
    if (view.memory.isOlderMissing) void loadOlderMeetMessages(view);
  }, POLL_MS);
  return () => clearInterval(timer);
}

export function loadMeetChat(view: MeetChat): Promise<void> {
  view.memory.opening ??= findAndLoad(view).finally(() => {
    view.memory.opening = null;
  });
  return view.memory.opening;
}

async function findAndLoad(view: MeetChat): Promise<void> {
  const { state } = view;
  state.setState(({ chat }) => ({ isOpening: chat === null, problem: null, sendProblem: null }));
  try {
    if (!view.memory.isLookedUp) {
      const chat = await findEventGroupChat(view.eventId, view.owner);
      if (!view.isSameMember()) return;
      view.memory.isLookedUp = chat !== null;
      state.setState(chat ? { chat } : { chat, history: NO_HISTORY });
    }
    await loadNewest(view);
  } catch (error) {
    const problem = getErrorMessage(error) || 'Could not open the group chat.';
    if (view.isSameMember()) state.setState({ problem });
  } finally {
    state.setState({ isOpening: false });
  }
}

/** One at a time: an answer that was overtaken by the next one would look like a hole. */
function loadNewest(view: MeetChat): Promise<void> {
  view.memory.newest ??= takeNewest(view).finally(() => {
    view.memory.newest = null;
  });
  return view.memory.newest;
}

async function takeNewest(view: MeetChat): Promise<void> {
  const { chat } = view.state.getState();
  if (!chat) return;
  const page = await fetchMeetChatMessages(chat.id, view.owner);
  if (!view.isSameMember() || view.state.getState().chat?.id !== chat.id) return;
  view.state.setState({ problem: null });
  takeIn(view, page.items, (held) => withNewestPage(held, page));
}

export function loadOlderMeetMessages(view: MeetChat): Promise<void> {
  view.memory.older ??= takeOlder(view).finally(() => {
    view.memory.older = null;
  });
  return view.memory.older;
}

async function takeOlder(view: MeetChat): Promise<void> {
  const { chat, history } = view.state.getState();
  const cursor = history.older;
  view.memory.isOlderMissing = false;
  if (!chat || !cursor) return;
  try {
    const page = await fetchMeetChatMessages(chat.id, view.owner, cursor);
    if (view.isSameMember()) takeIn(view, page.items, (held) => withOlderPage(held, cursor, page));
  } catch {
    view.memory.isOlderMissing = true;
  }
}

/** What has arrived is no longer unsent, whichever answer tells it. */
function takeIn(
  view: MeetChat,
  arrived: readonly MeetChatMessage[],
  change: (held: MeetChatHistory) => MeetChatHistory,
): void {
  const { history, unsent } = view.state.getState();
  const own = new Set(arrived.flatMap(({ is_mine, client_id }) => (is_mine ? [client_id] : [])));
  const waiting = unsent.filter(({ clientId }) => !own.has(clientId));
  view.state.setState({ history: change(history) });
  if (waiting.length < unsent.length) write(view, { unsent: waiting });
}

export const changeMeetDraft = (view: MeetChat, draft: string): void => write(view, { draft });

const newClientId = (): string => `meet-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`;

export function sendMeetDraft(view: MeetChat): void {
  const { chat, draft, unsent } = view.state.getState();
  const body = draft.trim();
  if (!chat || !body) return;
  const message = { clientId: newClientId(), body, writtenAt: new Date().toISOString(), isSending: true };
  view.state.setState({ sendProblem: null });
  write(view, { draft: '', unsent: [...unsent, message] });
  void deliver(view, chat.id, message);
}

export async function sendMeetMessageAgain(view: MeetChat, clientId: string): Promise<void> {
  // A message of an earlier visit shows also where the chat didn't open.
  if (!view.state.getState().chat) await loadMeetChat(view);
  const { chat, unsent } = view.state.getState();
  const message = unsent.find((one) => one.clientId === clientId);
  if (!chat || !message || message.isSending) return;
  markSending(view, clientId, true);
  void deliver(view, chat.id, message);
}

/** The service may refuse it for good: the member can let it go. */
export function discardMeetMessage(view: MeetChat, clientId: string): void {
  write(view, { unsent: view.state.getState().unsent.filter((one) => one.clientId !== clientId) });
}

function markSending(view: MeetChat, clientId: string, isSending: boolean): void {
  const { unsent } = view.state.getState();
  write(view, { unsent: unsent.map((one) => (one.clientId === clientId ? { ...one, isSending } : one)) });
}

/** Sends messages in the order in which they were written, even where the first one needs a second attempt. */
async function deliver(view: MeetChat, chatId: number, { clientId, body }: UnsentMeetMessage): Promise<void> {
  try {
    const sent = await inTurn(`meet-chat:${chatId}`, () => sendMeetChatMessage(chatId, body, clientId, view.owner));
    if (!view.isSameMember()) return;
    const own = { ...sent, client_id: clientId, is_mine: true };
    takeIn(view, [own], (held) => withMessage(held, own));
  } catch (error) {
    // An answer that came too late changes nothing about a message that the chat already shows.
    if (!view.isSameMember() || !isUnsent(view, clientId)) return;
    view.state.setState({ sendProblem: getErrorMessage(error) });
    markSending(view, clientId, false);
  }
}

const isUnsent = ({ state }: MeetChat, clientId: string): boolean =>
  state.getState().unsent.some((one) => one.clientId === clientId);
