import type { Page } from 'playwright-core';
import { matchBetween } from '../standin/relations';
import { SEED_PASSWORD } from '../standin/seeds';
import { buildLab, openLab } from './lab';
import { closeBrowser, onPhone } from './phone';

afterAll(closeBrowser);

let chatLabScript = '';

beforeAll(async () => {
  chatLabScript = await buildLab('chatLab');
});

test('two members write through a cut socket, a lost answer and a dead network: every message arrives once', () =>
  onPhone('harare', async ({ page: tendai, standin }) => {
    const { world, origin } = standin;
    const match = matchBetween(world, 1, 2);
    const browser = tendai.context().browser();
    if (!match || !browser) throw new Error('Nobody to write to.');
    match.messages.length = 0;
    const rudo = await (await browser.newContext({ ignoreHTTPSErrors: true })).newPage();
    const send = (page: Page, ...texts: string[]) =>
      page.evaluate(
        async ([matchId, bodies]) => {
          for (const body of bodies) await chatLab.send(matchId, body);
        },
        [match.id, texts] as const,
      );
    const start = async (page: Page) => {
      await page.evaluate((matchId) => chatLab.start(matchId), match.id);
    };
    const shows = (page: Page, count: number) =>
      page.waitForFunction(
        ([matchId, wanted]) => chatLab.shown(matchId).filter((line) => !line.endsWith('?')).length === wanted,
        [match.id, count] as const,
      );

    for (const [page, name] of [
      [tendai, 'tendai'],
      [rudo, 'rudo'],
    ] as const) {
      await openLab(page, origin, chatLabScript);
      await page.evaluate(([email, password]) => chatLab.signIn(email, password), [
        `${name}@livoza.example`,
        SEED_PASSWORD,
      ] as const);
      await start(page);
    }

    await rudo.evaluate((matchId) => chatLab.open(matchId), match.id);
    await Promise.all([send(tendai, 'T1', 'T2'), send(rudo, 'R1')]);
    await Promise.all([shows(tendai, 3), shows(rudo, 3)]);

    // What is written while Rudo's socket is down can't reach her live.
    for (const socket of world.sockets.get(2) ?? []) socket.terminate();
    await Promise.all([send(tendai, 'T3', 'T4'), send(rudo, 'R2')]);
    await Promise.all([shows(tendai, 6), shows(rudo, 6)]);

    // The service takes the message, but its answer is lost, and so is the echo.
    await tendai.route(
      `${origin}/messages/${match.id}`,
      async (route) => {
        for (const socket of world.sockets.get(1) ?? []) socket.terminate();
        await route.fetch();
        await route.abort();
      },
      { times: 1 },
    );
    await send(tendai, 'T5');
    await shows(rudo, 7);

    // The phone has no network, and the app is killed with two messages in the queue.
    await tendai.context().setOffline(true);
    await send(tendai, 'T6', 'T7');
    await send(rudo, 'R3');
    const waiting = await tendai.evaluate(
      (matchId) => chatLab.shown(matchId).filter((line) => line.endsWith('?')),
      match.id,
    );
    expect(waiting).toEqual(expect.arrayContaining(['me: T6?', 'me: T7?']));
    await tendai.context().setOffline(false);
    await openLab(tendai, origin, chatLabScript);
    await start(tendai);
    await Promise.all([shows(tendai, 10), shows(rudo, 10)]);

    const bodies = match.messages.map(({ body }) => body);
    const by = (author: string) => bodies.filter((body) => body.startsWith(author));
    expect([by('R'), by('T')]).toEqual([
      ['R1', 'R2', 'R3'],
      ['T1', 'T2', 'T3', 'T4', 'T5', 'T6', 'T7'],
    ]);
    for (const [page, own] of [
      [tendai, 'T'],
      [rudo, 'R'],
    ] as const) {
      const lines = bodies.map((body) => `${body.startsWith(own) ? 'me' : 'them'}: ${body}`);
      await page.waitForFunction(async () => (await chatLab.listQueuedChatMatchIds()).length === 0);
      const kept = await page.evaluate((matchId) => [chatLab.shown(matchId), chatLab.stored(matchId)], match.id);
      expect(kept).toEqual([lines, lines]);
    }
    await rudo.context().close();
  }));
