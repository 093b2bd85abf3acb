/*
 * Keeps the live connections of members and passes their signals on. A connection starts without a
 * member; its first readable frame must authenticate it, and later frames are handled in that
 * member's name. Open sockets are kept in `world.sockets` by member id.
 */
import type { Server } from 'node:https';
import { type WebSocket, WebSocketServer } from 'ws';
import { type JsonRecord, parseJsonRecord } from '../src/services/jsonRecord';
import { tell } from './live';
import { matchBetween } from './relations';
import { memberWithId, timeNow, type World } from './world';

const PING_EVERY_MS = 25_000;
const AUTH_WITHIN_MS = 10_000;
/** A close code that says: this token is no good. */
const UNAUTHORIZED = 4401;

/** Live events at /ws. The first frame of a phone must carry its access token. */
export function serveSockets(world: World, server: Server): void {
  const sockets = new WebSocketServer({ server, path: '/ws' });
  sockets.on('connection', (socket) => {
    let memberId: number | null = null;
    // Closes only a connection that still has no member after ten seconds.
    const tooLate = setTimeout(() => memberId ?? socket.close(UNAUTHORIZED), AUTH_WITHIN_MS);
    const pings = setInterval(() => memberId && socket.send(JSON.stringify({ type: 'ping' })), PING_EVERY_MS);
    socket.on('error', () => socket.terminate());
    socket.on('close', () => {
      clearTimeout(tooLate);
      clearInterval(pings);
      // Takes out this socket alone; others of the same member stay.
      if (memberId) world.sockets.get(memberId)?.delete(socket);
    });
    socket.on('message', (data) => {
      const frame = parseJsonRecord(data.toString());
      // An unreadable frame is ignored and does not count as the first one.
      if (!frame) return;
      if (memberId) {
        hear(world, memberId, frame);
        return;
      }
      memberId = frame.type === 'auth' ? welcome(world, socket, String(frame.token)) : null;
      if (!memberId) socket.close(UNAUTHORIZED);
    });
  });
}

function welcome(world: World, socket: WebSocket, accessToken: string): number | null {
  const member = memberWithId(world, world.tokens.memberOf(accessToken) ?? 0);
  // The same standing that most calls over HTTP require, so a closed account gets no live events.
  if (!member || member.inactive || member.status !== 'active') return null;
  // One member may be connected several times, hence a set.
  const others = world.sockets.get(member.id) ?? new Set();
  world.sockets.set(member.id, others.add(socket));
  socket.send(JSON.stringify({ type: 'ws_ready', foreground_presence: true }));
  return member.id;
}

function hear(world: World, memberId: number, frame: JsonRecord): void {
  const member = memberWithId(world, memberId);
  if (!member) return;
  if (frame.type === 'presence' && frame.state === 'active') member.lastActive = timeNow();
  if (frame.type !== 'typing') return;
  const match = matchBetween(world, memberId, Number(frame.target_id));
  // Typing is passed on only within a live match of these two, and the frame must name that match.
  // Once it has ended, matchBetween finds nothing and the frame is dropped.
  if (match && match.id === frame.match_id) {
    tell(world, Number(frame.target_id), { type: 'typing', from: memberId, match_id: match.id });
  }
}
