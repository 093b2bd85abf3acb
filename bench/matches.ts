import type { CDPSession, Page } from 'playwright-core';
import { signIn, tab } from '../e2e/member';
import { closeBrowser, onPhone } from '../e2e/phone';
import { deliverMessage } from '../standin/conversations';

/**
 * `npx tsx bench/matches.ts`: on a processor slowed down to a cheap phone's, the longest frame and the blank rows of a
 * flung list of 2,000 matches, and how many rows one incoming message draws. Works on the last browser build.
 */
const SLOWDOWN = 4;
/**
 * Half of them go down and half come back up, so a pass ends where it began and the next one
 * covers the same rows.
 */
const FLINGS = 8;

/** As text: a function would arrive with the compiler's helpers. Looking for blank rows costs frames of its own. */
const WATCH = `
  globalThis.watchList = (looksForBlanks) => {
    const seen = { frames: [], blank: 0 };
    let last = performance.now();
    const look = (now) => {
      seen.frames.push(now - last);
      last = now;
      for (let y = 180; looksForBlanks && y < 740; y += 40) {
        if (!document.elementFromPoint(200, y)?.closest('[role=button]')?.textContent) seen.blank += 1;
      }
      if (!seen.isOver) requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
    globalThis.seenList = seen;
  };`;

/** React tells its developer tools of each commit; a component that ran in it carries the first flag. */
const COUNT_ROWS = `
  globalThis.drawnRows = [];
  const visit = (fiber, before) => {
    if (!fiber || fiber === before) return;
    const match = fiber.memoizedProps?.match;
    const isComponent = fiber.tag === 0 || fiber.tag === 15;
    if (match?.match_id && isComponent && (!before || fiber.flags & 1)) drawnRows.push(match.name);
    if (fiber.child === before?.child) return;
    for (let child = fiber.child; child; child = child.sibling) visit(child, child.alternate);
  };
  globalThis.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_, root) => visit(root.current, root.current.alternate),
    onCommitFiberUnmount() {},
    onPostCommitFiberRoot() {},
  };`;

/**
 * Each gesture covers 2,400 pixels at 2,400 a second, so it lasts about a second and a pass about
 * eight. A negative distance scrolls down the list. The gestures run one after another, as each is
 * awaited.
 */
async function fling(session: CDPSession): Promise<void> {
  for (let turn = 0; turn < FLINGS; turn += 1) {
    await session.send('Input.synthesizeScrollGesture', {
      x: 195,
      y: 450,
      yDistance: turn < FLINGS / 2 ? -2400 : 2400,
      speed: 2400,
      gestureSourceType: 'mouse',
    });
  }
}

/**
 * The watching starts before the fling and the slowdown ends after it. Without that reset the
 * slowdown would also lie on the trace that follows, whose figure is multiplied by it later.
 */
async function watchFling(page: Page, looksForBlanks: boolean): Promise<{ frames: number[]; blank: number }> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
  await page.evaluate(`watchList(${looksForBlanks})`);
  await fling(session);
  // Setting `isOver` stops the loop in the page at its next frame, and the same call brings back
  // what it has seen.
  const seen = await page.evaluate<{ frames: number[]; blank: number }>('Object.assign(seenList, { isOver: true })');
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  return seen;
}

/**
 * `tdur` is the processor time of the event's thread in microseconds, and is missing from events
 * that have no duration.
 */
type TraceEvent = { name: string; pid: number; tid: number; tdur?: number; args: { name?: string } };

/** Counted in processor time, which other programs of the machine don't lengthen. */
async function longestTask(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  const events: TraceEvent[] = [];
  session.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])));
  await session.send('Tracing.start', { traceConfig: { includedCategories: ['toplevel', 'devtools.timeline'] } });
  await fling(session);
  // Listens before asking for the end, or the event could pass unheard. The collected events
  // arrive in several parts before it, so the array is full only then.
  const isComplete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve));
  await session.send('Tracing.end');
  await isComplete;
  // A thread's number is unique only together with its process.
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid}:${tid}`;
  // The trace names its threads in events of their own. Those called `CrRendererMain` are the
  // pages' main threads, where the app's JavaScript runs; tasks of other threads are left out.
  const pages = new Set(events.filter(({ args }) => args?.name === 'CrRendererMain').map(threadOf));
  const tasks = events.filter((event) => event.name.endsWith('RunTask') && pages.has(threadOf(event)));
  // From microseconds to milliseconds: 4,200 become 4.2, which is later also printed times the
  // slowdown of 4, as 17 ms.
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
}

async function main(): Promise<void> {
  await onPhone('crowd', async ({ page, standin, restart }) => {
    page.setDefaultTimeout(60_000);
    await page.addInitScript({ content: COUNT_ROWS });
    // An init script runs only in documents that load after it was added, so the app has to start
    // again for React to find the hook.
    await restart();
    await signIn(page, 'tendai@livoza.example');
    await tab(page, 'Matches').click();
    await page.getByText('2000', { exact: true }).waitFor();
    await page.waitForTimeout(5000);
    await page.addScriptTag({ content: WATCH });
    const { frames } = await watchFling(page, false);
    const sorted = frames.sort((one, other) => one - other);
    // Picks from the sorted times by their share: of 501 frames, 0.5 is the one at index 250, 0.99
    // the one at 495, and 1 the last and longest.
    const at = (part: number) => `${sorted[Math.floor((sorted.length - 1) * part)]?.toFixed(0)} ms`;
    const late = frames.filter((frame) => frame > 50).length;
    console.log(`${frames.length} frames: middle ${at(0.5)}, 99 % ${at(0.99)}, longest ${at(1)}, ${late} over 50 ms`);
    const task = await longestTask(page);
    console.log(`longest task ${task.toFixed(1)} ms of processor time, slowed down ${(task * SLOWDOWN).toFixed(0)} ms`);
    console.log('places without a row:', (await watchFling(page, true)).blank);

    await page.waitForTimeout(5000);
    const match = standin.world.matches.find(({ members }) => members[1] === 5);
    if (!match) throw new Error('Nobody to write.');
    // Drops the rows drawn while starting and scrolling, so that what remains belongs to the
    // message.
    await page.evaluate('drawnRows.length = 0');
    deliverMessage(standin.world, match, { from: 5, body: 'Are you there?' });
    await page.getByText('Are you there?').waitFor();
    // Leaves time for later drawings that the same message causes, after its text is already
    // there.
    await page.waitForTimeout(5000);
    console.log('rows drawn for one message:', await page.evaluate('drawnRows'));
  });
  await closeBrowser();
}

void main();
