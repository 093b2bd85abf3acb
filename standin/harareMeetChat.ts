/*
 * Fills the group chat of one event with a ready conversation. plantMeetChat finds the event in
 * the world, so the events must be planted first, and then sends each line through writeToGroup
 * with a time counted back from now.
 */
import type { PersonKey } from './harareMembers';
import { writeToGroup } from './meetChatRoutes';
import type { World } from './world';

/**
 * Oldest first, because the lines are written in this order.
 */
const LINES: readonly (readonly [minutesAgo: number, from: PersonKey, body: string])[] = [
  [1510, 'fadzai', 'Morning everyone! First hike for me. How steep is it really?'],
  [1502, 'simba', 'If my grandmother can do it, so can we. She does complain, though.'],
  [1501, 'simba', 'Good shoes help. Slippers do not.'],
  [1490, 'tendai', 'I have two spare seats from Avondale if anybody needs a lift'],
  [1466, 'rudo', 'One for me please! I will pay in banana bread'],
  [190, 'tariro', 'Is breakfast at the top for all of us together, or does each bring their own?'],
  [184, 'ngoni', 'Let us share. I bring tea and a pot of maheu.'],
  [183, 'tendai', 'Then I take fruit 🍉'],
  [41, 'fadzai', 'See you at the gate at seven. I am the one with the far too big hat.'],
];

/** People who have a place at the hike get to know each other. */
export function plantMeetChat(world: World, idOf: (key: PersonKey) => number): void {
  const tendai = idOf('tendai');
  // Takes the first event without a host where Tendai's place is confirmed.
  const hike = world.meets.find(
    ({ host, places }) =>
      host === null && places.some(({ member, status }) => member === tendai && status === 'confirmed'),
  );
  // Stops the start with a clear error if the events change and no such place is left.
  if (!hike) throw new Error('Tendai has no place at an event.');
  LINES.forEach(([minutesAgo, key, body], index) => {
    const at = new Date(Date.now() - minutesAgo * 60_000).toISOString();
    writeToGroup(world, hike, { from: idOf(key), clientId: `seed-${index}`, body, at });
  });
}
