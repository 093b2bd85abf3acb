import type { Page } from 'playwright-core';
import { buildLab, openLab } from '../e2e/lab';
import { button, openScreen, signIn } from '../e2e/member';
import { closeBrowser, onPhone } from '../e2e/phone';
import { addMessage, deliverMessage } from '../standin/conversations';
import { matchBetween } from '../standin/relations';
import { drawnBy, WATCH_DRAWN } from './watchDrawn';

/**
 * `npx tsx bench/chatScreen.ts`: on a processor slowed down to a cheap phone's, how long a chat with a long past takes to
 * open, and what is drawn again for a typed letter and for a message that arrives. Works on the last browser build.
 */
const SLOWDOWN = 6;
const STORED = 20_000;
const ROUNDS = 9;

/**
 * Runs in the page, as text. A message row is known by its props, and its id goes into a set, so a
 * row drawn twice counts once; the list is known by being inverted, and each of its drawings
 * counts.
 */
const WATCH = `${WATCH_DRAWN}
  const forget = () => { globalThis.drawn = { rows: new Set(), lists: 0 }; };
  globalThis.forgetDrawn = forget;
  forget();
  globalThis.onDrawn = (props) => {
    if (props.message && 'isFound' in props) drawn.rows.add(props.message.id);
    if (props.renderItem && props.inverted) drawn.lists += 1;
  };
  // The trace would measure its own way to the console.
  console.log = () => {};
  globalThis.__LIVOZA_DEBUG_FRESHNESS__ = true;`;

interface Drawn {
  rows: number;
  lists: number;
  all: number;
}

/**
 * Forgets inside the counted act, so that rows and lists start from nothing just before `act`. The
 * set is turned into its size in the page, because only the number is wanted here.
 */
async function drawnInChat(page: Page, act: () => Promise<void>): Promise<Drawn> {
  const all = await drawnBy(page, async () => {
    await page.evaluate('forgetDrawn()');
    await act();
  });
  return { ...(await page.evaluate<Omit<Drawn, 'all'>>('({ ...drawn, rows: drawn.rows.size })')), all };
}

/**
 * Of nine times it takes the one at index 4, the fifth smallest. It sorts the given array in
 * place, so whoever wants the first round's time has to read it before calling this, as the two
 * log lines do.
 */
const middle = (times: number[]): string =>
  (times.sort((one, other) => one - other)[times.length >> 1] ?? 0).toFixed(0);

async function main(): Promise<void> {
  const lab = await buildLab('chatLab');
  await onPhone('harare', async ({ page, standin: { world, origin } }) => {
    const match = matchBetween(world, 1, 2);
    if (!match) throw new Error('Nobody to write to.');
    match.messages.length = 0;
    // The messages lie a minute apart and the last one is 61 minutes old, so none is dated in the
    // future.
    const start = Date.now() - (STORED + 60) * 60_000;
    for (let number = 0; number < STORED; number += 1) {
      const at = new Date(start + number * 60_000).toISOString();
      // The senders take turns, 1 for even numbers and 2 for odd ones, and each message is read at
      // once, so the chat opens without unread ones.
      addMessage(world, match, { from: 1 + (number % 2), body: `See you on Saturday? ${number}`, at, readAt: at });
    }
    await page.addInitScript(WATCH);
    await openLab(page, origin, lab);
    const rows = match.messages.map(({ id, from, body, at }) => ({ id, isOwn: from === 1, body, at }));
    await page.evaluate(([matchId, all]) => chatLab.store(matchId, all), [match.id, rows] as const);
    await page.waitForTimeout(3000);
    await page.goto(`${origin}/phone`);
    await signIn(page, 'tendai@livoza.example');
    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });

    // What the start of the app still has to do isn't the chat's.
    await page.waitForTimeout(8000);
    const reads: number[] = [];
    const frames: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      await page.waitForTimeout(1500);
      await page.evaluate('globalThis.__LIVOZA_FRESHNESS_TRACE_BUFFER__ = []');
      // Not awaited yet: the clock has to run in the page before the screen is asked for. It looks
      // once a frame and ends with the first message in the document.
      const shown = page.evaluate<number>(`new Promise((resolve) => {
        const startedAt = performance.now();
        const look = () => document.querySelector('[data-testid=message]')
          ? resolve(performance.now() - startedAt) : requestAnimationFrame(look);
        requestAnimationFrame(look);
      })`);
      await openScreen(page, 'Chat', { matchId: match.id, userId: 2, name: 'Rudo' });
      frames.push(await shown);
      // The buffer was emptied at the start of the round, so the event found is this opening's.
      // Without one the page throws and the run stops.
      reads.push(
        await page.evaluate<number>(
          `__LIVOZA_FRESHNESS_TRACE_BUFFER__.find(({ event }) => event === 'thread_open:end').payload.duration_ms`,
        ),
      );
      await button(page, 'Back').click();
    }
    console.log(`messages at hand after ${reads[0]} ms the first time, then ${middle(reads)} ms`);
    console.log(`first frame with messages after ${frames[0]?.toFixed(0)} ms, then ${middle(frames)} ms`);

    await openScreen(page, 'Chat', { matchId: match.id, userId: 2, name: 'Rudo' });
    // The first letter stays outside the count, since it turns an empty field into a filled one.
    // The second shows what a further letter costs.
    await page.getByLabel('Message', { exact: true }).press('H');
    const letter = await drawnInChat(page, () => page.getByLabel('Message', { exact: true }).press('i'));
    console.log(`a typed letter draws ${letter.rows} rows, ${letter.lists} lists, ${letter.all} components`);
    // Waiting for the text belongs to the act, so the counting doesn't end before the message is
    // on the screen.
    const arrival = await drawnInChat(page, async () => {
      deliverMessage(world, match, { from: 2, body: 'One more thing' });
      await page.getByText('One more thing').waitFor();
    });
    console.log(`an arriving message draws ${arrival.rows} rows, ${arrival.all} components`);
  });
  await closeBrowser();
}

void main();
