/*
 * Lets a member block or report somebody and send feedback. Blocks and reports are kept in the
 * world as pairs of `from` and `to`, and that direction tells who acted. Blocking also ends the
 * live match of the two, which tells both of them that it is gone.
 */
import { numberField, optionalNumber, optionalText, textField } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import type { Member } from './members';
import { endMatch, isBlocked, matchBetween } from './relations';
import { memberWithId, type World } from './world';

export function blockedRelationships(world: World, member: Member) {
  // `from` is the one who blocked. If 1 blocked 2 and 3 blocked 1, member 1 gets blocked_ids [2],
  // blocked_by_ids [3] and [2, 3] for both together.
  const blocked = world.blocks.filter(({ from }) => from === member.id).map(({ to }) => to);
  const blockedBy = world.blocks.filter(({ to }) => to === member.id).map(({ from }) => from);
  return { blocked_ids: blocked, blocked_by_ids: blockedBy, blocked_relationship_ids: [...blocked, ...blockedBy] };
}

export const safetyRoutes: readonly Route[] = [
  memberRoute('GET', '/blocks/relationships', ({ world, member }) => blockedRelationships(world, member)),
  memberRoute('POST', '/blocks', ({ world, member, body }) => {
    const blocked = memberWithId(world, numberField(body, 'blocked_id'));
    if (!blocked || blocked === member) throw new Refusal(404, 'User not found.');
    const match = matchBetween(world, member.id, blocked.id);
    if (match) endMatch(world, match);
    // isBlocked looks both ways, so a pair gets no second entry, whoever blocked first.
    if (!isBlocked(world, member.id, blocked.id)) world.blocks.push({ from: member.id, to: blocked.id });
    return { status: 'blocked' };
  }),
  memberRoute('POST', '/reports', ({ world, member, body }) => {
    const reported = optionalNumber(body, 'reported_id');
    // Only a report that names a member is checked for repeats; those without an id are all kept.
    if (reported && world.reports.some(({ from, to }) => from === member.id && to === reported))
      return { status: 'already_reported' };
    const details = optionalText(body, 'details') ?? '';
    world.reports.push({ from: member.id, to: reported, reason: textField(body, 'reason'), details });
    return { status: 'submitted' };
  }),
  memberRoute('POST', '/feedback', ({ world, body }) => {
    textField(body, 'description');
    return { id: world.nextId(), status: 'received' };
  }),
];
