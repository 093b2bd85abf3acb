/*
 * Serves the conversation between matched members: reading and polling messages, sending,
 * reacting, marking as read and deleting, along with the uploads of chat images. Calls on a
 * conversation first look up the match for the caller, and calls on a single message then search
 * only among the messages meant for that member. The stored messages are changed in place, and
 * reactions and read marks are also announced live.
 */
import { deliverMessage, messageReply, messagesFor, reactionsFor } from './conversations';
import { idOf, optionalNumber, optionalText, textField } from './fields';
import { formFile } from './forms';
import { type MemberCall, memberRoute, Refusal, type Route } from './http';
import { tell } from './live';
import type { Member } from './members';
import { pictureUrl } from './profileViews';
import { otherIn, requireMatch } from './relations';
import { stickerUrl } from './stickerRoutes';
import { discardUpload, keepPicture, openUpload, uploadedPicture } from './uploads';
import { type Match, type Message, timeNow, type World } from './world';

const MAX_PAGE = 200;
const MAX_LENGTH = 2000;

const OPENERS = [
  { id: 1, text: 'Sadza or rice: which one wins your Sunday?', tone: 'playful' },
  { id: 2, text: 'What made you smile this week?', tone: 'curious' },
  { id: 3, text: 'Your photos say adventure. Where to next?', tone: 'flirty' },
  { id: 4, text: 'Which song should I hear first from your playlist?', tone: 'curious' },
];

/** A page ends at `before_id`, or begins after `since_id`; oldest first in both cases. */
function messagePage(match: Match, member: Member, query: URLSearchParams): Message[] {
  const messages = messagesFor(match, member.id);
  const limit = Math.min(Number(query.get('limit') ?? MAX_PAGE), MAX_PAGE);
  const since = query.get('since_id');
  if (since) {
    const reactionsSince = query.get('reactions_since');
    // Messages up to since_id that the app already has are sent again if their reactions changed
    // after the given time. Later ones are left out here because they follow anyway and would
    // appear twice. Without reactions_since nothing is repeated.
    const changed = messages.filter(
      ({ id, reactionsChangedAt }) =>
        id <= idOf(since) && reactionsSince && reactionsChangedAt && reactionsChangedAt > reactionsSince,
    );
    // The cut is made at the end, so the oldest new messages come first and the app can go on from
    // the last id: with 11 to 13 new and a limit of 2 it gets 11 and 12. Repeated messages use up
    // the limit too.
    return [...changed, ...messages.filter(({ id }) => id > idOf(since))].slice(0, limit);
  }
  const before = query.get('before_id');
  // The cut is made at the front here, to keep the messages nearest to the cursor: ids 1 to 5 with
  // before_id 5 and a limit of 2 give 3 and 4. Without a cursor this is the latest page.
  return (before ? messages.filter(({ id }) => id < idOf(before)) : messages).slice(-limit);
}

function requireMessage(match: Match, member: Member, id: number): Message {
  const message = messagesFor(match, member.id).find((candidate) => candidate.id === id);
  if (!message) throw new Refusal(404, 'Message not found');
  return message;
}

function send({ world, member, body }: MemberCall, match: Match): Message {
  // The id may be missing. The search below tests for that, as otherwise two messages without one
  // would count as the same.
  const clientId = optionalText(body, 'client_id');
  // The app repeats a message whose answer it never saw.
  const earlier = match.messages.find(
    (message) => message.from === member.id && clientId && message.clientId === clientId,
  );
  if (earlier) return earlier;
  // Only messages of this match can be quoted. An id that is not found leaves the message without
  // a quote and does not refuse it.
  const replyTo = match.messages.find(({ id }) => id === body.reply_to_id);
  const uploadId = optionalNumber(body, 'image_upload_id');
  const stickerId = optionalNumber(body, 'sticker_id');
  // This and the next one are functions so that the body is read only when there is neither an
  // upload nor a sticker. If both are given, the upload wins.
  const text = () => textField(body, 'body').slice(0, MAX_LENGTH);
  const image = () => (stickerId ? stickerUrl(world, member, stickerId) : text());
  return deliverMessage(world, match, {
    from: member.id,
    body: uploadId ? pictureUrl(world, uploadedPicture(world, member, 'chat', uploadId)) : image(),
    type: uploadId || stickerId ? 'image' : (optionalText(body, 'message_type') ?? 'text'),
    clientId,
    width: optionalNumber(body, 'media_width'),
    height: optionalNumber(body, 'media_height'),
    replyTo: replyTo ? { id: replyTo.id, sender_id: replyTo.from, body: replyTo.body } : null,
  });
}

function react(world: World, match: Match, message: Message, member: Member, emoji: string | null) {
  // Removing the old reaction first leaves each member with at most one per message; a null emoji
  // therefore just takes it away.
  message.reactions = message.reactions.filter(({ by }) => by !== member.id);
  if (emoji) message.reactions.push({ by: member.id, emoji });
  // Set on removal too, so that a poll with reactions_since also notices a reaction that has gone.
  message.reactionsChangedAt = timeNow();
  const replyFor = (memberId: number) => ({
    reactions: reactionsFor(message, memberId),
    reactions_changed_at: message.reactionsChangedAt,
  });
  // The member who reacted is told as well, and each gets the reactions as prepared for them.
  for (const id of match.members) {
    tell(world, id, { type: 'message_reaction', match_id: match.id, message_id: message.id, ...replyFor(id) });
  }
  return replyFor(member.id);
}

const matchOf = ({ world, member, params }: MemberCall): Match => requireMatch(world, member.id, idOf(params.match));
const messageOf = (call: MemberCall): Message => requireMessage(matchOf(call), call.member, idOf(call.params.id));

export const messageRoutes: readonly Route[] = [
  memberRoute('POST', '/messages/image-uploads', ({ world, member, body }) =>
    openUpload(world, member, 'chat', textField(body, 'mime_type')),
  ),
  memberRoute('DELETE', '/messages/image-uploads/:id', ({ world, member, params }) =>
    discardUpload(world, member, 'chat', idOf(params.id)),
  ),
  memberRoute('POST', '/messages/upload-image', ({ world, headers, raw }) => ({
    url: pictureUrl(world, keepPicture(world, formFile(headers, raw))),
  })),
  memberRoute('GET', '/messages/:match', (call) =>
    messagePage(matchOf(call), call.member, call.query).map((message) => messageReply(message, call.member.id)),
  ),
  memberRoute('POST', '/messages/:match', (call) => ({ ...messageReply(send(call, matchOf(call)), call.member.id) })),
  memberRoute('GET', '/messages/:match/openers', (call) => {
    // Called only for its check: without a match the openers are not given out.
    matchOf(call);
    return { openers: OPENERS };
  }),
  memberRoute('PATCH', '/messages/:match/read', (call) => {
    const { world, member } = call;
    const match = matchOf(call);
    const unread = match.messages.filter(({ from, readAt }) => from !== member.id && !readAt);
    // Leaving early keeps changedAt untouched and spares the other member an announcement when
    // nothing was unread.
    if (unread.length === 0) return undefined;
    const readAt = timeNow();
    // A message that was read must also have arrived, so a missing delivery time is filled in,
    // while an earlier one is kept.
    for (const message of unread) Object.assign(message, { readAt, deliveredAt: message.deliveredAt ?? readAt });
    match.changedAt = readAt;
    tell(world, otherIn(match, member.id), { type: 'messages_read', match_id: match.id, read_at: readAt });
    return undefined;
  }),
  memberRoute('GET', '/messages/:match/:id', (call) => ({ ...messageReply(messageOf(call), call.member.id) })),
  memberRoute('DELETE', '/messages/:match/:id', (call) => {
    // The message is marked as hidden for the caller only and stays in the match.
    messageOf(call).hiddenFor.push(call.member.id);
    return undefined;
  }),
  memberRoute('PUT', '/messages/:match/:id/reaction', (call) =>
    react(call.world, matchOf(call), messageOf(call), call.member, textField(call.body, 'emoji')),
  ),
  memberRoute('DELETE', '/messages/:match/:id/reaction', (call) =>
    react(call.world, matchOf(call), messageOf(call), call.member, null),
  ),
];
