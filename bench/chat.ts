/*
 * Times the chat's message store and the merging of live messages, on one chat of 20,000 messages
 * that lies among twenty others of 1,000 each, so a query has 40,000 rows to pick from. `run`
 * fills the store first and then measures on what it stored. It is started from outside, by its
 * name on the global object.
 */
import type { DisplayMessage } from '../src/chat/conversation/chatTypes';
import { displayToLocal, localToDisplay } from '../src/chat/conversation/messageRows';
import { clearAllMessages, loadMessages, saveMessages } from '../src/chat/conversation/messagesStore';
import { mergeChatMessages } from '../src/chat/conversation/socketMessage';
import { measure } from './measure';

const STORED = 20_000;
const OTHER_CHATS = 20;

/**
 * Everything follows from the id, so that each run measures the same content: odd ids are own
 * messages with a client id, and those divisible by ten carry a reaction. An id is also a minute
 * count, so id 60 was written at 01:00 UTC and a higher id is always the later message.
 */
const message = (id: number): DisplayMessage => ({
  id,
  client_id: id % 2 ? `local-1-${id}-abcdefgh` : null,
  sender: id % 2 ? 'me' : 'them',
  body: 'See you on Saturday at the market? I will bring the mangoes.',
  message_type: 'text',
  media_width: null,
  media_height: null,
  reply_to_id: null,
  reply_preview: null,
  reactions: id % 10 ? null : [{ emoji: '🔥', count: 1, mine: false }],
  delivered_at: null,
  read_at: null,
  created_at: new Date(Date.UTC(2026, 0, 1) + id * 60_000).toISOString(),
});
const messages = (from: number, count: number) => Array.from({ length: count }, (_, index) => message(from + index));
const rows = (matchId: number, count: number) => messages(1, count).map((entry) => displayToLocal(matchId, entry));

function run(): void {
  clearAllMessages();
  saveMessages(1, rows(1, STORED));
  for (let matchId = 2; matchId < 2 + OTHER_CHATS; matchId += 1) saveMessages(matchId, rows(matchId, 1000));

  const open = () => loadMessages(1).map(localToDisplay);
  measure('Open a chat of 20,000 stored messages at its newest page', open);
  measure('Read its page before the oldest 10,000', () => loadMessages(1, 200, 10_000).map(localToDisplay));
  const shown = messages(1, 2000);
  // The id 2001 comes right after the shown 1 to 2000, so this is a new arrival and not a second
  // copy of a shown message.
  measure('Take a live message into 2,000 shown ones', () => mergeChatMessages(shown, [message(2001)]));
  // Read once outside the measurement. Only turning the page back into rows and saving them
  // counts, and the saving meets ids that are already stored.
  const page = open();
  measure('Store a page of 200 messages', () =>
    saveMessages(
      1,
      page.map((entry) => displayToLocal(1, entry)),
    ),
  );
}

Object.assign(globalThis, { run });
