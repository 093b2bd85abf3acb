/** A service for tests: it answers as it is told, and keeps what it was asked. */
import { settle } from '../../device/scriptedSettle';
import type { JsonRecord } from '../jsonRecord';
import { type AuthSession, buildAuthSession } from '../session/session';

export interface AskedCall {
  path: string;
  method: string;
  headers: Readonly<Record<string, string>>;
  body: RequestInit['body'];
  /** The time at which it was asked. */
  at: number;
}

type Answer = Response | Promise<Response>;

export const reply = (status: number, body: unknown = {}, headers: Record<string, string> = {}): Response =>
  new Response(typeof body === 'string' ? body : JSON.stringify(body), { status, headers });

export const silence = (): Promise<Response> => new Promise(() => {});

export function playService(answer: (call: AskedCall, count: number) => Answer): AskedCall[] {
  const asked: AskedCall[] = [];
  jest.spyOn(globalThis, 'fetch').mockImplementation((input, init = {}) => {
    const call: AskedCall = {
      path: String(input).replace(/^https?:\/\/[^/]+/, ''),
      method: init.method ?? 'GET',
      headers: { ...(init.headers as Record<string, string>) },
      body: init.body,
      at: Date.now(),
    };
    asked.push(call);
    return new Promise((resolve, reject) => {
      const abort = () => reject(new Error('Aborted'));
      if (init.signal?.aborted) abort();
      init.signal?.addEventListener('abort', abort);
      const answered = (async () => answer(call, asked.length))();
      answered.finally(() => init.signal?.removeEventListener('abort', abort)).then(resolve, reject);
    });
  });
  return asked;
}

export interface HeldCall {
  route: string;
  body: JsonRecord;
  answer: (status: number, body?: unknown) => Promise<void>;
}

export interface HeldService {
  /** The oldest unanswered call of a route such as "PUT /profiles/me", as soon as there is one. */
  next: (route: string) => Promise<HeldCall>;
  /** The routes of the unanswered calls. */
  waiting: () => Promise<string[]>;
}

/** A service that answers a call when the test says so. */
export function holdService(): HeldService {
  const calls: HeldCall[] = [];
  playService(
    ({ method, path, body }) =>
      new Promise((resolve) => {
        calls.push({
          route: `${method} ${path}`,
          body: typeof body === 'string' ? JSON.parse(body) : {},
          answer: async (status, answered) => {
            resolve(reply(status, answered));
            await settle();
          },
        });
      }),
  );
  return {
    async next(route) {
      for (let tries = 0; tries < 50; tries += 1) {
        const index = calls.findIndex((call) => call.route === route);
        const [call] = index < 0 ? [] : calls.splice(index, 1);
        if (call) return call;
        await settle();
      }
      throw new Error(`Nobody asked for ${route}, but for: ${calls.map((call) => call.route).join(', ')}`);
    },
    async waiting() {
      await settle();
      return calls.map(({ route }) => route);
    },
  };
}

let tokenCount = 0;

/** An access token with a readable payload; no two are equal. */
export function makeToken(expiresInSeconds = 3600, subject = '1'): string {
  tokenCount += 1;
  const now = Math.floor(Date.now() / 1000);
  const payload = { sub: subject, iat: now, exp: now + expiresInSeconds, jti: tokenCount };
  return `e30.${btoa(JSON.stringify(payload)).replace(/\+/g, '-').replace(/\//g, '_')}.sign`;
}

export const makeSession = (accountKey: string, accessToken = makeToken(), refreshToken = 'refresh-1'): AuthSession =>
  buildAuthSession({ account_key: accountKey, access_token: accessToken, refresh_token: refreshToken }, 'phone', '');
