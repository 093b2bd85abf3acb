import { openRoute, Refusal, type Route } from './http';
import type { Fault, World } from './world';

const memberIdOf = (world: World, body: Readonly<Record<string, unknown>>): number => {
  const member = world.members.find(({ id, email, username }) => [id, email, username].includes(body.member as never));
  if (!member) throw new Refusal(404, 'There is no such member.');
  return member.id;
};

/** Doors for tests: what a real service does by itself, at a time that a test can't wait for. */
export const doorRoutes: readonly Route[] = [
  /** The next calls of a path fail or wait. */
  openRoute('POST', '/standin/faults', ({ world, body }) => {
    world.faults.push({ times: 1, ...body } as Fault);
    return undefined;
  }),
  openRoute('POST', '/standin/tokens/expire', ({ world, body }) => {
    world.tokens.expireAll(memberIdOf(world, body));
    return undefined;
  }),
  openRoute('POST', '/standin/tokens/revoke', ({ world, body }) => {
    world.tokens.revokeAll(memberIdOf(world, body));
    return undefined;
  }),
];
