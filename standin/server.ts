import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize } from 'node:path';
import { PAGE_FOLDER } from '../scripts/bundle';
import { loadCertificate } from './certificate';
import { type Answer, type Call, matchRoute, Refusal, Reply, type Route } from './http';
import { cutSockets } from './live';
import { ROUTES } from './routes';
import { serveSockets } from './socket';
import { memberWithId, type World } from './world';

/** What a member may still call whose account is closed: its standing, an appeal, the way out. */
const ACCOUNT_PATHS = /^\/(auth|app)\//;

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/png',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
};

const CORS = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, POST, PUT, PATCH, DELETE',
  'access-control-allow-headers':
    'authorization, content-type, prefer, x-client-state, cache-control, x-upsert, x-recovery-operation-token',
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
    void answer(world, request).then((reply) => send(response, request, reply));
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  serveSockets(world, server);
  world.origin = `https://localhost:${(server.address() as AddressInfo).port}`;
  return {
    origin: world.origin,
    world,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        cutSockets(world);
        server.closeAllConnections();
      }),
  };
}

async function answer(world: World, request: IncomingMessage): Promise<Reply | string> {
  const method = request.method ?? 'GET';
  if (method === 'OPTIONS') return new Reply(204, '');
  try {
    const url = new URL(request.url ?? '/', 'https://localhost');
    const found = matchRoute(ROUTES, method, url.pathname);
    if (!found) {
      const file = method === 'GET' ? await pageFile(url.pathname) : null;
      return file ?? json(404, { detail: 'Not Found' });
    }
    const raw = await readBody(request);
    const fault = await meetFault(world, method, url.pathname);
    if (fault) return fault;
    const call: Call = {
      world,
      params: found.params,
      query: url.searchParams,
      headers: request.headers,
      body: jsonBody(request, raw),
      raw,
    };
    return toReply(await handle(found.route, call));
  } catch (error) {
    if (error instanceof Refusal) return json(error.status, { detail: error.detail });
    console.error(`${method} ${request.url}`, error);
    return json(500, { detail: 'Internal server error' });
  }
}

function handle(route: Route, call: Call): Answer | Promise<Answer> {
  if (route.open) return route.handle(call);
  const accessToken = call.headers.authorization?.replace(/^Bearer /, '') ?? '';
  const { tokens } = call.world;
  if (tokens.isRevoked(accessToken)) throw new Refusal(401, 'Token revoked');
  const memberId = tokens.memberOf(accessToken);
  if (memberId === null) throw new Refusal(401, 'Could not validate credentials');
  const member = memberWithId(call.world, memberId);
  if (!member) throw new Refusal(403, 'User not found');
  if ((member.inactive || member.status !== 'active') && !ACCOUNT_PATHS.test(route.pattern)) {
    throw new Refusal(403, 'User inactive');
  }
  return route.handle({ ...call, member, accessToken });
}

async function meetFault(world: World, method: string, path: string): Promise<Reply | null> {
  const fault = world.faults.find(
    (candidate) => path.startsWith(candidate.path) && (candidate.method ?? method) === method,
  );
  if (!fault) return null;
  fault.times -= 1;
  if (fault.times <= 0) world.faults.splice(world.faults.indexOf(fault), 1);
  if (fault.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
  return fault.status ? json(fault.status, fault.body ?? {}) : null;
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}

function jsonBody(request: IncomingMessage, raw: Buffer): Record<string, unknown> {
  if (raw.length === 0 || !request.headers['content-type']?.includes('application/json')) return {};
  try {
    const value: unknown = JSON.parse(raw.toString());
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value as Record<string, unknown>;
  } catch {
    // Told below, like any other body that is no record.
  }
  throw new Refusal(422, [{ loc: ['body'], msg: 'JSON decode error', type: 'json_invalid' }]);
}

const json = (status: number, body: unknown): Reply =>
  new Reply(status, JSON.stringify(body), { 'content-type': 'application/json' });

function toReply(value: Answer): Reply {
  if (value instanceof Reply) return value;
  return value === undefined ? new Reply(204, '') : json(200, value);
}

/** The page at "/" holds a phone-sized frame with the app, which is at "/phone". */
async function pageFile(path: string): Promise<string | null> {
  if (path === '/') return join(__dirname, 'frame.html');
  const file = join(PAGE_FOLDER, path === '/phone' ? 'index.html' : normalize(path));
  const found = await stat(file).catch(() => null);
  return found?.isFile() ? file : null;
}

function send(response: ServerResponse, request: IncomingMessage, reply: Reply | string): void {
  if (typeof reply === 'string') {
    const immutable = request.url?.startsWith('/_expo/') || request.url?.startsWith('/assets/');
    response.writeHead(200, {
      'content-type': CONTENT_TYPES[extname(reply)] ?? 'application/octet-stream',
      'cache-control': immutable ? 'public, max-age=31536000, immutable' : 'no-cache',
    });
    createReadStream(reply).pipe(response);
    return;
  }
  response.writeHead(reply.status, { ...CORS, ...reply.headers });
  response.end(reply.body);
}
