/*
 * Holds the rules on who may reach whom, and creates, finds and ends matches in the world. Blocks
 * count in both directions, and an ended match stays on record with its end time instead of being
 * removed. The `require…` functions return what was asked for or throw a Refusal, so route
 * handlers can use the result without further checks.
 */
import { Refusal } from './http';
import { tell } from './live';
import { canInteract, isPaused, type Member } from './members';
import { type Match, memberWithId, timeNow, type World } from './world';

/** Who may meet whom, and the matches that follow. */

export const isBlocked = (world: World, one: number, other: number): boolean =>
  world.blocks.some(({ from, to }) => (from === one && to === other) || (from === other && to === one));

/**
 * An ended match does not count, so a pair that parted gives undefined.
 */
export const matchBetween = (world: World, one: number, other: number): Match | undefined =>
  world.matches.find(({ members, endedAt }) => !endedAt && members.includes(one) && members.includes(other));

/**
 * Expects one of the two members; any other id gets the first of them.
 */
export const otherIn = (match: Match, memberId: number): number =>
  match.members[0] === memberId ? match.members[1] : match.members[0];

export const matchesOf = (world: World, memberId: number): Match[] =>
  world.matches.filter(({ members, endedAt }) => !endedAt && members.includes(memberId));

/** The match that a call names; the texts tell the app that the conversation is over. */
export function requireMatch(world: World, memberId: number, matchId: number): Match {
  const match = world.matches.find(({ id, members }) => id === matchId && members.includes(memberId));
  if (!match) throw new Refusal(404, 'Match not found');
  // Comes before the check for an ended match, because blocking somebody also ends the match: the
  // other way round, the 410 would hide the block.
  if (isBlocked(world, ...match.members)) throw new Refusal(403, 'User blocked');
  if (match.endedAt) throw new Refusal(410, 'Match is no longer active');
  return match;
}

/** Somebody whom the member can still like, pass or write to. */
export function requirePerson(world: World, member: Member, personId: number): Member {
  // The caller is checked before the other person, so a member who cannot interact learns nothing
  // about whom they asked for.
  if (!canInteract(member)) throw new Refusal(403, 'Upload photos to start interacting with others.');
  if (isBlocked(world, member.id, personId)) throw new Refusal(403, 'User blocked');
  const person = memberWithId(world, personId);
  if (!person || person === member || !isVisible(person)) throw new Refusal(404, 'Profile is no longer available.');
  return person;
}

export const isVisible = (member: Member): boolean =>
  member.status === 'active' && !member.inactive && canInteract(member) && !isPaused(member);

/**
 * Only records the match: it neither looks for a live one between the two nor tells them. Seeds
 * pass `at` to place a match in the past, and changedAt starts at the same time.
 */
export function addMatch(
  world: World,
  members: readonly [number, number],
  { at = timeNow(), introductionId = null }: { at?: string; introductionId?: number | null } = {},
): Match {
  const match: Match = {
    id: world.nextId(),
    members,
    at,
    changedAt: at,
    endedAt: null,
    introductionId,
    messages: [],
  };
  world.matches.push(match);
  return match;
}

/** Both members hear of it; `by` is the one whose call made the match, and who knows already. */
export function announceMatch(world: World, match: Match, by: number): void {
  tell(world, by, { type: 'match_created', match_id: match.id });
  tell(world, otherIn(match, by), { type: 'match', match_id: match.id });
}

export function endMatch(world: World, match: Match): void {
  // Setting the end time is what takes the match out of matchBetween and matchesOf, while
  // requireMatch can still answer 410 for it.
  match.endedAt = timeNow();
  for (const memberId of match.members) tell(world, memberId, { type: 'match_removed', match_id: match.id });
}
