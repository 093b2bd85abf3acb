import type { Page } from 'playwright-core';
import { SEED_PASSWORD } from '../standin/seeds';
import type { Standin } from '../standin/server';
import { TestPhone } from '../standin/testPhone';
import { buildLab, openLab } from './lab';
import { closeBrowser, onPhone } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

let labScript = '';

beforeAll(async () => {
  labScript = await buildLab('servicesLab');
});

interface Lab {
  page: Page;
  standin: Standin;
  /** What was asked of the service, such as "POST /auth/refresh 200", since `asked` was last emptied. */
  asked: string[];
  /** Has the service do what a test can't wait for. */
  door(path: string, body: object): Promise<void>;
}

/** A phone without screens on which a member has just signed in. */
const onLab = (journey: (lab: Lab) => Promise<void>) =>
  onPhone('harare', async ({ page, standin }) => {
    await openLab(page, standin.origin, labScript);
    await page.evaluate(
      async ([email, password]) => servicesLab.saveSession(await servicesLab.loginUser(email ?? '', password ?? '')),
      [TENDAI, SEED_PASSWORD],
    );
    const asked: string[] = [];
    page.on('response', (response) => {
      const { pathname } = new URL(response.url());
      if (!pathname.startsWith('/standin')) {
        asked.push(`${response.request().method()} ${pathname} ${response.status()}`);
      }
    });
    const service = new TestPhone(standin);
    const door = async (path: string, body: object) => {
      await service.ask('POST', `/standin/${path}`, { member: TENDAI, ...body });
    };
    await journey({ page, standin, asked, door });
  });

const callStatus = (page: Page, path: string) =>
  page.evaluate(
    (called) =>
      servicesLab.authFetch(called).then(
        ({ status }) => status,
        (error: Error) => error.message || error.name,
      ),
    path,
  );

const accountKey = (page: Page) => page.evaluate(async () => (await servicesLab.getSession())?.accountKey ?? null);

test('many calls share one refresh, before the token ends and after it was refused', () =>
  onLab(async ({ page, asked, door }) => {
    const callTen = () =>
      page.evaluate(async () => {
        const calls = Array.from({ length: 10 }, () => servicesLab.authFetch('/matching/badge-counts'));
        return (await Promise.all(calls)).map(({ status }) => status);
      });
    const tenFine = Array.from({ length: 10 }, () => 200);

    await door('tokens/expire', {});
    expect(await callTen()).toEqual(tenFine);
    expect(asked.filter((call) => call.includes('refresh'))).toEqual(['POST /auth/refresh 200']);

    asked.length = 0;
    await page.evaluate(() => {
      const now = Date.now;
      Date.now = () => now() + 3_570_000;
    });
    expect(await callTen()).toEqual(tenFine);
    expect(asked).toEqual(['POST /auth/refresh 200', ...tenFine.map(() => 'GET /matching/badge-counts 200')]);
  }));

test('a refresh that a password change overtakes ends with the new tokens', () =>
  onLab(async ({ page, asked, door }) => {
    await door('faults', { path: '/auth/refresh', delayMs: 300 });
    await door('faults', { path: '/account/change-password', delayMs: 100 });
    const [adopted, refreshed, stored] = await page.evaluate(async (password) => {
      const session = await servicesLab.getSession();
      if (!session) throw new Error('Nobody is signed in.');
      const change = servicesLab.runSessionTokenReissue(async () => {
        const response = await servicesLab.authFetch('/account/change-password', {
          method: 'POST',
          body: JSON.stringify({ current_password: password, new_password: 'Moonrise-2027' }),
        });
        return servicesLab.adoptReissuedSessionTokens(await response.json());
      });
      const refresh = servicesLab.refreshSessionShared(session);
      return [await change, (await refresh)?.accessToken, (await servicesLab.getSession())?.accessToken];
    }, SEED_PASSWORD);
    expect(adopted).toBe(true);
    expect(refreshed).toBe(stored);
    expect(asked).toContain('POST /auth/refresh 401');
    expect(await callStatus(page, '/matching/badge-counts')).toBe(200);
  }));

test('the service hears of a sign-out although the token had to be renewed for it', () =>
  onLab(async ({ page, asked, door }) => {
    await door('tokens/expire', {});
    await page.evaluate(async () => {
      await servicesLab.clearSession((session) => servicesLab.logoutOnServer(session, null));
      await servicesLab.whenLogoutsTold();
    });
    expect(asked).toEqual(['POST /auth/logout 401', 'POST /auth/refresh 200', 'POST /auth/logout 200']);
    expect(await accountKey(page)).toBeNull();
  }));

test('the next call shows that a member is inactive, or suspended', () =>
  onLab(async ({ page, asked, door }) => {
    await page.evaluate(() => {
      const { told } = servicesLab;
      servicesLab.setSessionInvalidationHandler(() => void told.push('sign out'));
      servicesLab.setAccountLockHandler((kind) => told.push(kind));
      servicesLab.setAccountStatusRecheckHandler(async () => {
        told.push(`status ${(await servicesLab.authFetch('/auth/me/status')).status}`);
      });
    });
    const told = () => page.evaluate(() => servicesLab.told);

    await door('account', { inactive: true });
    expect(await callStatus(page, '/matching/badge-counts')).toBe(403);
    expect(await callStatus(page, '/matching/badge-counts')).toBe(403);
    await page.waitForFunction(() => servicesLab.told.length > 0);
    expect(await told()).toEqual(['status 200']);
    expect(asked.filter((call) => call.includes('refresh'))).toHaveLength(1);

    await door('account', { inactive: false, status: 'suspended', locked: true });
    await door('tokens/expire', {});
    asked.length = 0;
    expect(await callStatus(page, '/matching/badge-counts')).toBe('Your account is unavailable.');
    expect(await callStatus(page, '/matching/badge-counts')).toBe('Your account is unavailable.');
    expect(asked).toEqual(['GET /matching/badge-counts 401', 'POST /auth/refresh 403']);
    expect(await told()).toEqual(['status 200', 'suspended']);
    expect(await accountKey(page)).toBe(TENDAI);
  }));

test('a revoked session signs the member out', () =>
  onLab(async ({ page, door }) => {
    await page.evaluate(() => servicesLab.setSessionInvalidationHandler(() => void servicesLab.told.push('sign out')));
    await door('tokens/revoke', {});
    expect(await callStatus(page, '/matching/badge-counts')).toBe('SessionInvalidatedError');
    expect(await page.evaluate(() => servicesLab.told)).toEqual(['sign out']);
    expect(await accountKey(page)).toBeNull();
  }));

test('the start-up reply answers the reads of the first screens, also those that were asked before it came', () =>
  onLab(async ({ page, asked, door }) => {
    await door('faults', { path: '/app/bootstrap', delayMs: 300 });
    const [bootstrap, bundle, ...others] = await page.evaluate(() =>
      Promise.all([
        servicesLab.fetchAppBootstrap(),
        servicesLab.getProfileStatusBundle(),
        servicesLab.fetchDailyQuiz(),
        servicesLab.fetchDailyStatus(),
        servicesLab.fetchMatchingBadgeCounts(),
      ]),
    );
    const afterwards = await page.evaluate(() =>
      Promise.all([servicesLab.getPrivacyStatus(), servicesLab.syncBlockedRelationshipCache()]),
    );
    expect(asked).toEqual(['GET /app/bootstrap 200']);
    expect(bundle).toEqual(bootstrap.profile_status);
    expect(others).toEqual([bootstrap.daily_quiz, bootstrap.daily_summary, bootstrap.matching_badges]);
    expect(afterwards).toEqual([bootstrap.privacy, bootstrap.blocks]);
  }));

test('one live connection follows the member through a cut, the background and a pause', () =>
  onLab(async ({ page, standin, door }) => {
    const sent: string[] = [];
    page.on('websocket', (socket) => {
      sent.push('(new socket)');
      socket.on('framesent', ({ payload }) => {
        const { type, state, client_id } = JSON.parse(String(payload));
        sent.push([type, state, client_id && 'named'].filter(Boolean).join(' '));
      });
    });
    const greeting = ['(new socket)', 'auth', 'presence active', 'presence active named'];
    const connected = () => standin.world.sockets.get(1)?.size ?? 0;
    const hear = async (type: string) => {
      await page.waitForFunction((wanted) => servicesLab.told.includes(wanted), type);
      await page.evaluate(() => servicesLab.told.splice(0));
    };

    await page.evaluate(() => {
      for (let index = 0; index < 3; index += 1) servicesLab.ensureWsConnected();
      servicesLab.addWsHandler(({ type }) => servicesLab.told.push(type));
    });
    await hear('ws_open');
    await door('frames', { frame: { type: 'ping' } });
    await door('frames', { frame: { type: 'match' } });
    await hear('match');
    await page.waitForFunction(() => servicesLab.isForegroundPresenceOnSocket());
    expect(sent).toEqual([...greeting, 'pong']);

    sent.length = 0;
    await door('sockets/cut', {});
    await hear('ws_open');
    expect(sent).toEqual(['(new socket)', 'auth', 'presence active named']);
    expect(connected()).toBe(1);

    sent.length = 0;
    await page.evaluate("phone.emit('appState', 'background')");
    await page.waitForTimeout(1500);
    expect([sent, connected(), await page.evaluate(() => servicesLab.told)]).toEqual([['presence background'], 0, []]);
    await page.evaluate("phone.emit('appState', 'active')");
    await hear('ws_open');
    expect(connected()).toBe(1);

    await page.evaluate(() => {
      servicesLab.pauseWebSocket();
      servicesLab.ensureWsConnected();
      servicesLab.pauseWebSocket();
    });
    await page.waitForTimeout(1500);
    expect(connected()).toBe(0);
    await page.evaluate(() => servicesLab.ensureWsConnected());
    await hear('ws_open');
    await page.evaluate(() => servicesLab.disconnectWebSocket());
    await page.waitForTimeout(1500);
    expect(connected()).toBe(0);
  }));
