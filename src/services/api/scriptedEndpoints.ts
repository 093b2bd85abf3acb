import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { makeSession, playService, reply, silence } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';

const TIMED_OUT = 'The request timed out. Check your connection and try again.';

export interface Endpoint {
  name: string;
  call: () => Promise<unknown>;
  asks: string;
  sends?: unknown;
  /** What the service answers; without it, the call has no result. */
  reply?: unknown;
  /** The result where it isn't the reply. */
  gives?: unknown;
  failure: string;
  /** Whose words a refusal brings: the service's as they are, made readable, or never the service's. */
  words?: 'readable' | 'own';
  /** The result of a success whose reply is no JSON; without it, the call fails. */
  harmless?: unknown;
  waitsMs?: number;
  timedOut?: string;
}

const refusal = (detail: unknown) => () => reply(400, { detail });

/** What holds for every call of the service. */
export function testEndpoints(endpoints: readonly Endpoint[]): void {
  beforeAll(() => startPhoneWith());

  beforeEach(async () => {
    jest.useFakeTimers();
    await clearSession();
    await saveSession(makeSession('rudo'));
  });

  afterEach(() => {
    jest.restoreAllMocks();
    jest.useRealTimers();
  });

  describe.each(endpoints)('$name', (endpoint) => {
    const { call, asks, sends, failure, words } = endpoint;
    const hasResult = 'reply' in endpoint;

    test('asks the service and reads its reply', async () => {
      const asked = playService(() => reply(200, endpoint.reply ?? {}));
      await expect(call()).resolves.toEqual('gives' in endpoint ? endpoint.gives : endpoint.reply);
      expect(`${asked[0]?.method} ${asked[0]?.path}`).toBe(asks);
      expect(asked[0]?.body && JSON.parse(String(asked[0].body))).toEqual(sends);
    });

    test('fails with words for the member', async () => {
      playService(refusal('No more today.'));
      await expect(call()).rejects.toThrow(words === 'own' ? failure : 'No more today.');
      playService(refusal([{ msg: 'Too' }, { msg: 'long.' }]));
      await expect(call()).rejects.toThrow(words === 'readable' ? 'Too long.' : failure);
    });

    test('survives a reply that is no JSON', async () => {
      playService(() => reply(200, '<html>'));
      const outcome = call();
      if ('harmless' in endpoint) await expect(outcome).resolves.toEqual(endpoint.harmless);
      else if (hasResult) await expect(outcome).rejects.toThrow(failure);
      else await expect(outcome).resolves.toBeUndefined();
    });

    test('gives up in time', async () => {
      const asked = playService(silence);
      const outcome = call().catch((error: Error) => [error.message, Date.now() - (asked[0]?.at ?? 0)]);
      await jest.advanceTimersByTimeAsync(60_000);
      expect(await outcome).toEqual([endpoint.timedOut ?? TIMED_OUT, endpoint.waitsMs ?? 15_000]);
    });
  });
}
