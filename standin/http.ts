import type { IncomingMessage } from 'node:http';
import type { JsonRecord } from '../src/services/jsonRecord';
import type { Member } from './members';
import type { World } from './world';

/** A refusal, worded as the service words it. */
export class Refusal extends Error {
  readonly status: number;
  readonly detail: unknown;

  constructor(status: number, detail: unknown) {
    super(typeof detail === 'string' ? detail : `status ${status}`);
    this.status = status;
    this.detail = detail;
  }
}

export interface Call {
  world: World;
  /** The parts of the path that the route names with ":". */
  params: Readonly<Record<string, string>>;
  query: URLSearchParams;
  headers: IncomingMessage['headers'];
  /** The JSON body; an empty record when there is none. */
  body: JsonRecord;
  /** The body as it came, for files and forms. */
  raw: Buffer;
}

export interface MemberCall extends Call {
  member: Member;
}

/** A JSON reply; undefined answers 204. `Reply` is for the few that need more. */
export type Answer = Reply | Record<string, unknown> | readonly unknown[] | null | undefined;

export class Reply {
  readonly status: number;
  readonly body: Buffer | string;
  readonly headers: Readonly<Record<string, string>>;

  constructor(status: number, body: Buffer | string, headers: Readonly<Record<string, string>> = {}) {
    this.status = status;
    this.body = body;
    this.headers = headers;
  }
}

export type Route = {
  method: string;
  pattern: string;
} & (
  | { open: true; handle: (call: Call) => Answer | Promise<Answer> }
  | { open: false; handle: (call: MemberCall) => Answer | Promise<Answer> }
);

/** A route that anybody may call. */
export const openRoute = (
  method: string,
  pattern: string,
  handle: (call: Call) => Answer | Promise<Answer>,
): Route => ({
  method,
  pattern,
  open: true,
  handle,
});

/** A route that needs a member's access token. */
export const memberRoute = (
  method: string,
  pattern: string,
  handle: (call: MemberCall) => Answer | Promise<Answer>,
): Route => ({ method, pattern, open: false, handle });

export function matchRoute(
  routes: readonly Route[],
  method: string,
  path: string,
): { route: Route; params: Record<string, string> } | null {
  const given = path.split('/');
  for (const route of routes) {
    if (route.method !== method) continue;
    const wanted = route.pattern.split('/');
    if (wanted.length !== given.length) continue;
    const params: Record<string, string> = {};
    const fits = wanted.every((part, index) => {
      const value = given[index] ?? '';
      if (!part.startsWith(':')) return part === value;
      params[part.slice(1)] = decodeURIComponent(value);
      return value !== '';
    });
    if (fits) return { route, params };
  }
  return null;
}
