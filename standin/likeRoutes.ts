import type { LikedYouResponse } from '../src/services/api/likesApi';
import type { JsonRecord } from '../src/services/jsonRecord';
import { deliverMessage } from './conversations';
import { idOf, numberField, optionalText, textField } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import { ageOf, type Member } from './members';
import { mainPhotoUrl } from './profileViews';
import { addMatch, announceMatch, isBlocked, isVisible, matchBetween, requirePerson } from './relations';
import { memberWithId, type ReachOut, type Swipe, timeNow, type World } from './world';

/** Likes that wait for an answer, newest first. */
function openLikes(world: World, wanted: (like: Swipe) => boolean): Swipe[] {
  const answered = new Set(world.swipes.map(({ from, to }) => `${from}>${to}`));
  return world.swipes
    .filter(
      (like) =>
        like.action === 'like' &&
        wanted(like) &&
        !answered.has(`${like.to}>${like.from}`) &&
        !isBlocked(world, like.from, like.to) &&
        !matchBetween(world, like.from, like.to),
    )
    .reverse();
}

const reachOutBetween = (world: World, from: number, to: number): ReachOut | undefined =>
  world.reachOuts.findLast((reachOut) => reachOut.from === from && reachOut.to === to);

/** Whoever declined a message has answered the like that came with it. */
export const likesReceived = (world: World, member: Member): Swipe[] =>
  openLikes(world, ({ from, to }) => {
    const person = memberWithId(world, from);
    const isDeclined = reachOutBetween(world, from, to)?.status === 'declined';
    return to === member.id && !isDeclined && person !== undefined && isVisible(person);
  });

function likedYou(world: World, member: Member): LikedYouResponse {
  const likes = likesReceived(world, member).flatMap((like) => {
    const person = memberWithId(world, like.from);
    if (!person) return [];
    const reachOut = reachOutBetween(world, person.id, member.id);
    return {
      entry_id: like.id,
      user_id: person.id,
      name: person.profile.name,
      photo_url: mainPhotoUrl(world, person),
      created_at: like.at,
      gold_reach_out_id: reachOut?.id ?? null,
      gold_reach_out_status: reachOut?.status ?? null,
      gold_message_preview: reachOut?.message ?? null,
      last_active: person.privacy.showLastActive ? person.lastActive : null,
      is_verified: person.verification === 'approved',
    };
  });
  return { count: likes.length, total_count: likes.length, likes };
}

function likedProfiles(world: World, member: Member) {
  return openLikes(world, ({ from }) => from === member.id).flatMap((like) => {
    const person = memberWithId(world, like.to);
    if (!person) return [];
    const reachOut = reachOutBetween(world, member.id, person.id);
    return {
      entry_id: like.id,
      user_id: person.id,
      name: person.profile.name,
      photo_url: mainPhotoUrl(world, person),
      age: ageOf(person),
      location_label: person.privacy.showLocation ? (person.profile.location?.city ?? null) : null,
      gold_reach_out_id: reachOut?.id ?? null,
      gold_reach_out_status: reachOut?.status ?? null,
    };
  });
}

function reachOutReply(world: World, reachOut: ReachOut, member: Member) {
  const isSender = reachOut.from === member.id;
  const other = memberWithId(world, isSender ? reachOut.to : reachOut.from);
  return {
    id: reachOut.id,
    role: isSender ? 'sender' : 'recipient',
    status: reachOut.status,
    user_id: other?.id ?? null,
    name: other?.profile.name ?? '',
    photo_url: other ? mainPhotoUrl(world, other) : null,
    message: reachOut.message,
    created_at: reachOut.at,
    match_id: reachOut.matchId,
  };
}

function requireReachOut(world: World, member: Member, id: number, side?: 'to'): ReachOut {
  const found = world.reachOuts.find((reachOut) => reachOut.id === id);
  const mine = found && (found.to === member.id || (!side && found.from === member.id));
  if (!mine || isBlocked(world, found.from, found.to)) throw new Refusal(404, 'Reach-out unavailable');
  return found;
}

function sendReachOut(world: World, member: Member, body: JsonRecord) {
  const clientId = optionalText(body, 'client_id');
  const earlier = world.reachOuts.find((one) => one.from === member.id && clientId && one.clientId === clientId);
  if (earlier) return earlier;
  const person = requirePerson(world, member, numberField(body, 'target_id'));
  if (matchBetween(world, member.id, person.id)) throw new Refusal(409, "You've already matched.");
  if (reachOutBetween(world, member.id, person.id))
    throw new Refusal(409, "You've already reached out to this person.");
  const message = textField(body, 'message').trim();
  const record = { id: world.nextId(), from: member.id, to: person.id, at: timeNow() };
  const reachOut: ReachOut = { ...record, message, clientId, status: 'pending', matchId: null };
  world.reachOuts.push(reachOut);
  // Whoever writes first likes: that is how the other member finds the message.
  if (!world.swipes.some(({ from, to }) => from === member.id && to === person.id)) {
    world.swipes.push({ ...record, id: world.nextId(), action: 'like' });
  }
  return reachOut;
}

export const likeRoutes: readonly Route[] = [
  memberRoute('GET', '/matching/liked-you', ({ world, member }) => ({ ...likedYou(world, member) })),
  memberRoute('GET', '/matching/liked-profiles', ({ world, member }) => ({ profiles: likedProfiles(world, member) })),
  memberRoute('POST', '/matching/gold-reach-outs', ({ world, member, body }) => {
    const { id, status } = sendReachOut(world, member, body);
    return { reach_out_id: id, status };
  }),
  memberRoute('GET', '/matching/gold-reach-outs/:id', ({ world, member, params }) =>
    reachOutReply(world, requireReachOut(world, member, idOf(params.id)), member),
  ),
  memberRoute('POST', '/matching/gold-reach-outs/:id/reply', ({ world, member, params, body }) => {
    const reachOut = requireReachOut(world, member, idOf(params.id), 'to');
    if (reachOut.status === 'declined') throw new Refusal(409, 'This reach-out is no longer available.');
    if (reachOut.matchId) return reachOutReply(world, reachOut, member);
    const match = addMatch(world, [reachOut.from, member.id]);
    reachOut.status = 'accepted';
    reachOut.matchId = match.id;
    announceMatch(world, match, member.id);
    deliverMessage(world, match, { from: reachOut.from, body: reachOut.message, readAt: timeNow() });
    const clientId = optionalText(body, 'client_id');
    deliverMessage(world, match, { from: member.id, body: textField(body, 'message').trim(), clientId });
    return reachOutReply(world, reachOut, member);
  }),
  memberRoute('POST', '/matching/gold-reach-outs/:id/decline', ({ world, member, params }) => {
    const reachOut = requireReachOut(world, member, idOf(params.id), 'to');
    if (reachOut.status === 'pending') reachOut.status = 'declined';
    return { status: reachOut.status };
  }),
];
