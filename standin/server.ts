/*
 * Runs the HTTPS server that answers the app's calls from a World. A request is read in full, may
 * meet a planted fault, and then goes to the first matching route or else to a page file. Handlers
 * return plain values or throw a Refusal, and one place turns either into a response. Calls to
 * routes that are not open first have their token resolved to a member. Live sockets hang on the
 * same server, and closing it ends them too.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { type JsonRecord, parseJsonRecord } from '../src/services/jsonRecord';
import { loadCertificate } from './certificate';
import { type Answer, type Call, matchRoute, Refusal, Reply, type Route } from './http';
import { cutSockets } from './live';
import { pageFile, sendFile } from './page';
import { ROUTES } from './routes';
import { serveSockets } from './socket';
import { memberWithId, type World } from './world';

/** What a member may still call whose account is closed: its standing, an appeal, the way out. */
const ACCOUNT_PATHS = /^\/(auth|app)\//;

const CORS = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, POST, PUT, PATCH, DELETE',
  'access-control-allow-headers':
    'authorization, content-type, prefer, x-client-state, cache-control, x-upsert, x-recovery-operation-token',
  'access-control-expose-headers': 'retry-after',
};

export interface Standin {
  origin: string;
  world: World;
  close(): Promise<void>;
}

/** Serves the world, and the app's page beside it, to this machine only. Port 0 takes a free one. */
export async function startStandin({ world, port }: { world: World; port: number }): Promise<Standin> {
  const certificate = await loadCertificate();
  const server = createServer({ cert: certificate.cert, key: certificate.private }, (request, response) => {
    void answer(world, request, response);
  });
  // Settles on whichever comes first, so a port already in use rejects the start instead of
  // leaving it waiting.
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  serveSockets(world, server);
  // Possible only after listening, since port 0 is replaced by a real one then. Picture addresses
  // are built from this origin.
  world.origin = `https://localhost:${(server.address() as AddressInfo).port}`;
  return {
    origin: world.origin,
    world,
    close: () =>
      new Promise((resolve) => {
        // Closing stops new connections, but the callback waits for the open ones. Cutting the
        // sockets and the remaining connections afterwards is what lets the promise resolve.
        server.close(() => resolve());
        cutSockets(world);
        server.closeAllConnections();
      }),
  };
}

async function answer(world: World, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const reply = await replyTo(world, request, response).catch((error: unknown) => {
    // A Refusal is an expected answer and keeps its status. Anything else is logged here, while
    // the caller only gets a general 500.
    if (error instanceof Refusal) return json(error.status, { detail: error.detail });
    console.error(`${request.method} ${request.url}`, error);
    return json(500, { detail: 'Internal server error' });
  });
  // The connection was cut or a file was sent, so writing a head here would be one too many.
  if (!reply) return;
  response.writeHead(reply.status, { ...CORS, ...reply.headers });
  response.end(reply.body);
}

/** Null when the connection has been dealt with already. */
async function replyTo(world: World, request: IncomingMessage, response: ServerResponse): Promise<Reply | null> {
  const method = request.method ?? 'GET';
  // Preflights are answered before the faults are looked at, so they never use one up.
  if (method === 'OPTIONS') return new Reply(204, '');
  const url = new URL(request.url ?? '/', 'https://localhost');
  const raw = await readBody(request);

  const fault = takeFault(world, method, url.pathname);
  // The steps of a fault add up in this order: delay, wait, cut, status. One with only a delay of
  // 2000 holds the call for two seconds and then lets it through; one with a status answers in
  // place of the route, which never runs.
  if (fault?.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
  await fault?.until;
  if (fault?.cut) {
    request.socket.destroy();
    return null;
  }
  if (fault?.status) return json(fault.status, fault.body ?? {}, fault.headers);

  const found = matchRoute(ROUTES, method, url.pathname);
  if (found) {
    const { headers } = request;
    // Parsed before the token is checked, so broken JSON gets a 422 even without a valid token.
    const body = jsonBody(headers['content-type'], raw);
    return toReply(
      await handle(found.route, { world, params: found.params, query: url.searchParams, headers, body, raw }),
    );
  }
  const file = method === 'GET' ? await pageFile(url.pathname) : null;
  if (!file) return json(404, { detail: 'Not Found' });
  sendFile(response, url.pathname, file);
  return null;
}

function handle(route: Route, call: Call): Answer | Promise<Answer> {
  if (route.open) return route.handle(call);
  const accessToken = call.headers.authorization?.replace(/^Bearer /, '') ?? '';
  const { tokens } = call.world;
  // Asked first, so that a revoked token is reported as such and not as one that is merely
  // unknown.
  if (tokens.isRevoked(accessToken)) throw new Refusal(401, 'Token revoked');
  const memberId = tokens.memberOf(accessToken);
  if (memberId === null) throw new Refusal(401, 'Could not validate credentials');
  const member = memberWithId(call.world, memberId);
  if (!member) throw new Refusal(403, 'User not found');
  // Tests the pattern of the route, not the address called. A suspended member still reaches
  // "/auth/username/recovery-setup" but gets a 403 for "/blocks".
  if ((member.inactive || member.status !== 'active') && !ACCOUNT_PATHS.test(route.pattern)) {
    throw new Refusal(403, 'User inactive');
  }
  return route.handle({ ...call, member });
}

function takeFault(world: World, method: string, path: string) {
  // Matches by the start of the path; a fault without a method fits any method.
  const fault = world.faults.find(
    (candidate) => path.startsWith(candidate.path) && (candidate.method ?? method) === method,
  );
  if (!fault) return null;
  // Counts down with each call it meets: with `times` at 2 it strikes twice, and the second strike
  // removes it.
  fault.times -= 1;
  if (fault.times <= 0) world.faults.splice(world.faults.indexOf(fault), 1);
  return fault;
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}

function jsonBody(contentType: string | undefined, raw: Buffer): JsonRecord {
  // An empty body or another content type gives an empty record, so handlers can always read
  // fields from one. Forms are read from `raw` instead.
  if (raw.length === 0 || !contentType?.includes('application/json')) return {};
  const body = parseJsonRecord(raw.toString());
  if (!body) throw new Refusal(422, [{ loc: ['body'], msg: 'JSON decode error', type: 'json_invalid' }]);
  return body;
}

const json = (status: number, body: unknown, headers: Readonly<Record<string, string>> = {}): Reply =>
  new Reply(status, JSON.stringify(body), { 'content-type': 'application/json', ...headers });

function toReply(value: Answer): Reply {
  // A handler that needs its own status or headers returns a Reply, which passes untouched;
  // undefined means 204, any other value 200 as JSON.
  if (value instanceof Reply) return value;
  return value === undefined ? new Reply(204, '') : json(200, value);
}
