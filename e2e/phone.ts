import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type Locator,
  type Page,
  type Request,
} from 'playwright-core';
import { findChromium } from '../scripts/chromium';
import type { PhoneEvents, Steering } from '../src/device/steering.web';
import { pageFile } from '../standin/page';
import { plantSeed, type SeedName } from '../standin/seeds';
import { type Standin, startStandin } from '../standin/server';
import type { Fault, World } from '../standin/world';
import { LOOK_MS, tapAsMembersDo } from './pace';

export interface Phone {
  page: Page;
  standin: Standin;
  /** Another member's phone on the same service, with the app just opened. */
  another(): Promise<Phone>;
  /** Starts the app again with everything that the phone keeps. */
  restart(): Promise<void>;
  /** What happens to the phone from outside. */
  emit<Name extends keyof PhoneEvents>(name: Name, event: PhoneEvents[Name]): Promise<void>;
  /** How the phone behaves from the next start on. */
  steer(steering: { [Group in keyof Steering]?: unknown }): Promise<void>;
}

/** Otherwise the system asks for them while a journey is about something else. */
const ALLOWED = { status: 'granted', canAskAgain: true };
const USUAL = { permissions: { location: ALLOWED, push: ALLOWED } };

/** The status bar, and the navigation buttons of a phone without gestures: the app draws under both. */
const BARS = { top: 32, bottom: 48 };

/** Several journeys share the machine, which then answers slowly: only what hangs takes longer. */
const PATIENCE_MS = 60_000;

let browser: Browser | null = null;

async function openBrowser(): Promise<Browser> {
  browser ??= await chromium.launch({
    executablePath: findChromium() ?? undefined,
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      // As on a phone, a song starts by itself.
      '--autoplay-policy=no-user-gesture-required',
    ],
  });
  return browser;
}

async function drawBars(page: Page): Promise<void> {
  const system = await page.context().newCDPSession(page);
  await system.send('Emulation.setSafeAreaInsetsOverride', { insets: BARS });
}

/**
 * A phone of that size. Its keyboard lies over the lower part of the window, and leaves the insets as they are; of what
 * it covers, the browser's window holds only the room of the navigation buttons.
 */
export async function resizePhone(page: Page, size: { width: number; height: number; keyboard?: number }) {
  const { width, height, keyboard = 0 } = size;
  const covered = keyboard > 0 ? BARS.bottom : 0;
  await page.setViewportSize({ width, height: height - keyboard + covered });
  await page.evaluate(`phone.emit('keyboard', ${covered})`);
}

/** From its lower edge to the navigation buttons. */
export const roomAboveButtons = (shown: Locator): Promise<number> =>
  shown.evaluate((element, bar) => innerHeight - bar - element.getBoundingClientRect().bottom, BARS.bottom);

/** Nothing lies over its middle, neither the phone's bars nor a keyboard over any of it, and nobody has to scroll. */
export const isInSight = (shown: Locator): Promise<boolean> =>
  shown.evaluate((element, { top, bottom }) => {
    const box = element.getBoundingClientRect();
    const isBetween = box.top >= top && box.bottom <= innerHeight - bottom;
    return isBetween && element.contains(document.elementFromPoint(box.x + box.width / 2, box.y + box.height / 2));
  }, BARS);

const openCalls = new WeakMap<Page, Set<Request>>();

function watchCalls(page: Page): void {
  const open = new Set<Request>();
  openCalls.set(page, open);
  page.on('request', (request) => {
    if (request.resourceType() === 'fetch') open.add(request);
  });
  page.on('requestfinished', (request) => open.delete(request));
  page.on('requestfailed', (request) => open.delete(request));
}

const PROMPTS = ['verify_prompt', 'add_song_prompt', 'dates_popup'];

/** The members have been on this phone before, and saw there what the app asks each account once. */
const seenPrompts = ({ members }: World): Record<string, string> =>
  Object.fromEntries(
    members
      .flatMap(({ email, username }) =>
        PROMPTS.map((prompt) => `livoza_${prompt}_seen:${email ?? `username:${username}`}`),
      )
      .map((mark) => [mark, '1']),
  );

interface JourneyOptions {
  /** The app asks what it has to ask; otherwise it would do so while a journey is about something else. */
  asks?: boolean;
  /** What differs from the phone that journeys usually take. */
  device?: BrowserContextOptions;
}

/** A journey: a new phone with the app just opened, and a service of its own that starts from the named world. */
export async function onPhone(
  seed: SeedName,
  journey: (phone: Phone) => Promise<void>,
  { asks = false, device }: JourneyOptions = {},
): Promise<void> {
  const chrome = await openBrowser();
  const standin = await startStandin({ world: plantSeed(seed), port: 0 });
  const phones: BrowserContext[] = [];
  const crashes: string[] = [];
  const start = async (): Promise<Phone> => {
    const context = await chrome.newContext({
      ignoreHTTPSErrors: true,
      viewport: { width: 390, height: 844 },
      ...device,
    });
    phones.push(context);
    // Else an app that started without a network gets no live connection later. Older browsers don't ask for it.
    await context.grantPermissions(['local-network-access']).catch(() => {});
    context.setDefaultTimeout(PATIENCE_MS);
    const page = await context.newPage();
    page.on('pageerror', (error) => crashes.push(error.message));
    await drawBars(page);
    watchCalls(page);
    tapAsMembersDo(page);
    const steer: Phone['steer'] = async (steering) => {
      const phone = { steering: { ...USUAL, ...steering } };
      await page.addInitScript((given) => Object.assign(globalThis, given), { phone });
    };
    await steer({});
    const seen = asks ? {} : seenPrompts(standin.world);
    // Once: what the app forgets later stays forgotten.
    await page.addInitScript((marks) => {
      if (localStorage.length === 0) Object.assign(localStorage, marks);
    }, seen);
    await page.goto(`${standin.origin}/phone`);
    return {
      page,
      standin,
      steer,
      another: start,
      restart: async () => {
        await endApp(page);
        await page.reload();
      },
      emit: (name, event) => page.evaluate(`phone.emit(${JSON.stringify(name)}, ${JSON.stringify(event ?? null)})`),
    };
  };
  try {
    await journey(await start());
    if (crashes.length > 0) throw new Error(`The app threw: ${crashes.join('; ')}`);
  } catch (error) {
    const screens = await Promise.all(phones.flatMap((phone) => phone.pages()).map(tellScreen));
    console.log(['When the journey failed, the phones showed:', ...screens, ...crashes].join('\n\n'));
    throw error;
  } finally {
    for (const phone of phones) await phone.close();
    await standin.close();
  }
}

const tellScreen = (page: Page): Promise<string> =>
  page
    .locator('body')
    .ariaSnapshot({ timeout: 5000 })
    .then((told) => told.slice(0, 3000))
    .catch(String);

/**
 * Ends the app as a phone does: what it has written lies on the disk, and nothing that it still does until its page is
 * gone is kept. The browser lets a transaction over the whole database begin only after all earlier ones.
 */
export async function endApp(page: Page): Promise<void> {
  await page.evaluate(async () => {
    // Only some of it would be: the entries land at once, the databases' writes are dropped with the page. The app reads
    // back what it writes, so it goes on with a copy.
    const copy: Record<string, string> = Object.create({
      getItem(key: string) {
        return copy[key] ?? null;
      },
      setItem(key: string, value: string) {
        copy[key] = value;
      },
      removeItem(key: string) {
        delete copy[key];
      },
    });
    Object.defineProperty(globalThis, 'localStorage', { value: Object.assign(copy, localStorage) });
    Object.assign(IDBObjectStore.prototype, { add() {}, put() {}, delete() {} });
    for (const { name = '' } of await indexedDB.databases()) {
      await new Promise<void>((resolve, reject) => {
        const opening = indexedDB.open(name);
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const database = opening.result;
          const last = database.transaction([...database.objectStoreNames], 'readwrite');
          last.oncomplete = () => {
            database.close();
            resolve();
          };
          last.onabort = () => reject(last.error);
          last.objectStore(database.objectStoreNames[0] as string).count();
        };
      });
    }
  });
}

/** The app's own files open without a network, as an installed app's do. */
export async function loseNetwork(page: Page): Promise<void> {
  await page.route('**/*', async (route) => {
    const path = await pageFile(new URL(route.request().url()).pathname);
    // A request that was on its way when the network came back has been let go already.
    await (path ? route.fulfill({ path }) : route.abort('internetdisconnected')).catch(() => {});
  });
  await page.context().setOffline(true);
}

/**
 * The page hears that the network is back before the browser lets its calls through, on a busy machine long before.
 * Only routed calls wait for that; others would be refused.
 */
export async function regainNetwork(page: Page): Promise<void> {
  await page.unroute('**/*');
  await page.route('**/*', (route) => route.fallback());
  await page.context().setOffline(false);
}

/** Waits for what no text on the page tells, such as a record at the service. */
export async function until(what: string, holds: () => boolean | Promise<boolean>): Promise<void> {
  const deadline = Date.now() + PATIENCE_MS;
  while (!(await holds())) {
    if (Date.now() > deadline) throw new Error(`It never came to this: ${what}.`);
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}

/** Holds an answer back until the journey has seen what the app shows meanwhile, and then lets it go. */
export function holdAnswer({ faults }: World, fault: Omit<Fault, 'times' | 'until'>): () => void {
  let letGo = () => {};
  const until = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  faults.push({ times: 1, ...fault, until });
  return letGo;
}

/**
 * Lets the app's own clock run as a member's would: what it asks in a second is answered before the next one, however
 * slow the machine or the service.
 */
export const letPass = (page: Page, seconds: number): Promise<void> =>
  inNoTime(page, async () => {
    for (let second = 0; second < seconds; second += 1) {
      await page.clock.runFor(1000);
      let quietChecks = 0;
      await until('the service has answered', () => {
        quietChecks = openCalls.get(page)?.size ? 0 : quietChecks + 1;
        return quietChecks === 2;
      });
    }
  });

/**
 * For steps that must fall within a moment of the app, however slow the machine: its clock, which the journey has
 * installed, stands still meanwhile.
 */
export async function inNoTime(page: Page, steps: () => Promise<void>): Promise<void> {
  const askedAt = Date.now();
  const now = await page.evaluate(() => Date.now());
  // A running clock is past that time already, and would refuse to stop there.
  await page.clock.setFixedTime(now);
  await page.clock.pauseAt(now);
  await page.clock.setSystemTime(now + Date.now() - askedAt);
  // What has only just come would never take a tap.
  await page.clock.runFor(LOOK_MS);
  await steps();
  await page.clock.resume();
}

export async function closeBrowser(): Promise<void> {
  await browser?.close();
  browser = null;
}
