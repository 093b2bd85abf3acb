/*
 * Finds the group conversation of an event, and reads and sends its messages. The search comes
 * first, because the other calls need the conversation's id and not the event's. Each answer goes
 * through a reader that also gives the TypeScript type, so the shape is written down once.
 */
import {
  flag,
  listOrEmpty,
  number,
  or,
  type Read,
  type Reader,
  recordOf,
  text,
  textOrNull,
  writtenText,
} from '../../services/requests/replyShapes';
import { queryOf } from '../../services/requests/serviceCalls';
import { askAboutMeets } from '../meetsRequest';

/** One page of a long list; the cursor leads to the next one, and is null at the end. */
const pageOf = <Item>(item: Reader<Item>) => recordOf({ items: listOrEmpty(item), next_cursor: textOrNull });

/**
 * A conversation may belong to no event, and a title or count that is left out becomes '' or 0
 * instead of failing the whole page.
 */
const meetConversation = recordOf({
  id: number,
  kind: text,
  event: or(recordOf({ id: number, title: or(text, '') }), null),
  participant_count: or(number, 0),
});

export interface EventGroupChat {
  id: number;
  title: string;
  participantCount: number;
}

/**
 * The search ends after 5 pages of 50, so at most 250 conversations are looked through; a chat
 * beyond them counts as not found.
 */
const CONVERSATION_PAGES = 5;
const PAGE_SIZE = 50;

/** Null: no such chat is open to the member. */
export async function findEventGroupChat(eventId: number, owner: string): Promise<EventGroupChat | null> {
  let cursor: string | null = null;
  // The pages are asked for one after another, since each cursor comes with the answer before it.
  for (let page = 0; page < CONVERSATION_PAGES; page += 1) {
    const { items, next_cursor }: { items: Read<typeof meetConversation>[]; next_cursor: string | null } =
      await askAboutMeets(`/events/conversations${queryOf({ limit: PAGE_SIZE, cursor })}`, {
        owner,
        read: pageOf(meetConversation),
        fallback: 'Could not open the group chat.',
      });
    // The event alone is not enough: a conversation of another kind may name the same event.
    const chat = items.find(({ kind, event }) => kind === 'group' && event?.id === eventId);
    if (chat?.event) return { id: chat.id, title: chat.event.title, participantCount: chat.participant_count };
    if (!next_cursor) return null;
    cursor = next_cursor;
  }
  return null;
}

const meetChatMessage = recordOf({
  id: number,
  conversation_id: number,
  sender: recordOf({
    user_id: number,
    display_name: writtenText,
    photo_url: textOrNull,
    is_verified: or(flag, false),
  }),
  body: text,
  /** Chosen by the phone that sent it. */
  client_id: or(text, ''),
  created_at: or(text, ''),
  is_mine: or(flag, false),
});

export type MeetChatMessage = Read<typeof meetChatMessage>;

export interface MeetChatPage {
  items: MeetChatMessage[];
  next_cursor: string | null;
}

/** The newest messages, or those before the cursor. */
export const fetchMeetChatMessages = (
  conversationId: number,
  owner: string,
  cursor: string | null = null,
): Promise<MeetChatPage> =>
  askAboutMeets(`/events/conversations/${conversationId}/messages${queryOf({ limit: PAGE_SIZE, before: cursor })}`, {
    owner,
    read: pageOf(meetChatMessage),
    fallback: 'Could not load the group chat.',
  });

/**
 * The caller makes the client id and passes the same one for a repeat. The answer is the message
 * as the service has it, with an id of its own.
 */
export const sendMeetChatMessage = (
  conversationId: number,
  body: string,
  clientId: string,
  owner: string,
): Promise<MeetChatMessage> =>
  askAboutMeets(`/events/conversations/${conversationId}/messages`, {
    owner,
    method: 'POST',
    body: { body, client_id: clientId },
    read: meetChatMessage,
    fallback: "Your message didn't send. Try again.",
  });
