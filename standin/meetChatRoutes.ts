/*
 * Serves the group chats of events: a member's list of open chats, the messages of one chat, and
 * the sending of a new message. A request names a chat by its own number, which is matched against
 * the events of the world. One test of access decides both what the list shows and who may read or
 * write. The messages are stored on the event itself, and each is shaped for the member who asks.
 */
import type { MeetChatMessage } from '../src/meets/groupChat/groupChatApi';
import { idOf, textField } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import { hasSeat } from './meetRoutes';
import type { Member } from './members';
import { mainPhotoUrl } from './profileViews';
import { type Meet, type MeetMessage, memberWithId, timeNow, type World } from './world';

const MAX_PAGE = 50;
const MAX_LENGTH = 2000;
const LINK = /https?:\/\/|www\./i;

/** A chat has a number of its own, so that nobody takes an event's for it. */
const CHAT_IDS_FROM = 7000;
/**
 * Event 12 has chat 7012. A chat is looked up by computing this number for the events and
 * comparing.
 */
const chatIdOf = (meet: Meet): number => CHAT_IDS_FROM + meet.id;

/**
 * Worked out afresh on each call, so a member who loses the place or the approval loses the chat
 * too, and so does everybody once the event is no longer live. A waitlisted place is not enough.
 */
const isOpenTo = (meet: Meet, member: Member): boolean =>
  meet.state === 'live' && hasSeat(meet, member) && member.verification === 'approved';

/**
 * A number that matches no event gets the same refusal as a chat without access, so the answer
 * does not tell which of them it was.
 */
function requireChat(world: World, member: Member, id: number): Meet {
  const meet = world.meets.find((one) => chatIdOf(one) === id);
  if (!meet || !isOpenTo(meet, member)) throw new Refusal(403, 'This group chat is for people with a place.');
  return meet;
}

/** The entries before the cursor, the newest first, and the way to those before them. */
function pageBefore<Item extends { id: number }>(items: readonly Item[], cursor: string | null, limit: string | null) {
  const size = Math.min(Number(limit ?? MAX_PAGE), MAX_PAGE);
  // The cursor itself is left out, since the caller already has that entry.
  const before = cursor ? items.filter(({ id }) => id < idOf(cursor)) : items;
  // Taking the tail gives the newest entries only while the items stand in ascending order of id.
  // With ids 1 to 5 and a limit of 2 the pages are 5, 4 with cursor "4", then 3, 2 with cursor
  // "2", then 1 with a null cursor.
  const page = before.slice(-size).reverse();
  return { page, next_cursor: before.length > page.length ? String(page.at(-1)?.id) : null };
}

function messageReply(world: World, meet: Meet, message: MeetMessage, reader: Member): MeetChatMessage {
  const sender = memberWithId(world, message.from);
  return {
    id: message.id,
    conversation_id: chatIdOf(meet),
    sender: {
      user_id: message.from,
      display_name: sender?.profile.name ?? 'Former member',
      photo_url: sender ? mainPhotoUrl(world, sender) : null,
      is_verified: sender?.verification === 'approved',
    },
    body: message.body,
    client_id: message.clientId,
    created_at: message.at,
    is_mine: message.from === reader.id,
  };
}

/** Whatever comes with the same client id is the same message. */
export function writeToGroup(
  world: World,
  meet: Meet,
  { from, body, clientId, at = timeNow() }: Omit<MeetMessage, 'id' | 'at'> & { at?: string },
): MeetMessage {
  // The sender is compared as well, so two members who happen to pick the same client id don't get
  // each other's messages. On a repeat the stored message is returned unchanged, even if the new
  // body differs.
  const earlier = meet.messages.find((message) => message.from === from && message.clientId === clientId);
  if (earlier) return earlier;
  const message = { id: world.nextId(), from, clientId, body, at };
  meet.messages.push(message);
  return message;
}

export const meetChatRoutes: readonly Route[] = [
  memberRoute('GET', '/events/conversations', ({ world, member, query }) => {
    const open = world.meets.filter((meet) => isOpenTo(meet, member));
    const { page, next_cursor } = pageBefore(open, query.get('cursor'), query.get('limit'));
    const items = page.map((meet) => ({
      id: chatIdOf(meet),
      kind: 'group',
      event: { id: meet.id, title: meet.title },
      participant_count: meet.places.filter(({ status }) => status === 'confirmed' || status === 'checked_in').length,
    }));
    return { items, next_cursor };
  }),
  memberRoute('GET', '/events/conversations/:id/messages', ({ world, member, params, query }) => {
    const meet = requireChat(world, member, idOf(params.id));
    const { page, next_cursor } = pageBefore(meet.messages, query.get('before'), query.get('limit'));
    return { items: page.map((message) => messageReply(world, meet, message, member)), next_cursor };
  }),
  memberRoute('POST', '/events/conversations/:id/messages', ({ world, member, params, body }) => {
    const meet = requireChat(world, member, idOf(params.id));
    // Trimming comes before the cut, so outer spaces don't use up the 2000 characters, and the
    // link test below sees exactly the text that would be stored.
    const text = textField(body, 'body').trim().slice(0, MAX_LENGTH);
    if (LINK.test(text)) throw new Refusal(422, 'Links can’t be shared in the group chat.');
    const message = { from: member.id, body: text, clientId: textField(body, 'client_id') };
    return { ...messageReply(world, meet, writeToGroup(world, meet, message), member) };
  }),
];
