import type { JsonRecord } from '../src/services/jsonRecord';
import type { World } from './world';

/** Sends a frame to every phone of a member that is connected. */
export function tell(world: World, memberId: number, frame: JsonRecord & { type: string }): void {
  for (const socket of world.sockets.get(memberId) ?? []) socket.send(JSON.stringify(frame));
}

export const isConnected = (world: World, memberId: number): boolean => (world.sockets.get(memberId)?.size ?? 0) > 0;

/** Ends the connections of one member, or of all, as a bad network does. */
export function cutSockets(world: World, memberId?: number): void {
  for (const [id, sockets] of world.sockets) {
    if (memberId !== undefined && id !== memberId) continue;
    for (const socket of sockets) socket.terminate();
  }
}
