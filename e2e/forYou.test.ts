import type { Page, Route } from 'playwright-core';
import type { FeedPage } from '../src/services/api/feedApi';
import type { Member } from '../standin/members';
import type { World } from '../standin/world';
import { answerAlert, field, heading } from './forms';
import { button, signIn, tab } from './member';
import {
  closeBrowser,
  isInSight,
  loseNetwork,
  onPhone,
  type Phone,
  regainNetwork,
  resizePhone,
  roomAboveButtons,
  until,
} from './phone';
import { hears, hearsAnotherAfter, playing } from './sounds';

afterAll(closeBrowser);

const SWIPE = '/matching/swipe';

interface LayoutShiftSource {
  previousRect: DOMRect;
  currentRect: DOMRect;
}

/** Tendai, with the deck before him; the world may be changed before he comes. */
const atDeck = (
  journey: (phone: Phone & { tendai: Member }) => Promise<void>,
  prepare: (world: World) => void = () => {},
) =>
  onPhone('harare', async (phone) => {
    const { world } = phone.standin;
    const [tendai] = world.members;
    if (!tendai) throw new Error('Tendai has moved away.');
    prepare(world);
    await signIn(phone.page, 'tendai@livoza.example');
    await button(phone.page, 'Dismiss how For You works').click();
    await journey({ ...phone, tendai });
  });

const tomorrow = () => new Date(Date.now() + 86_400_000).toISOString();

const nameOf = (world: World, memberId: number) => world.members.find(({ id }) => id === memberId)?.profile.name;

/** What Tendai said to whom since the journey began, as the service knows it. */
const swipesOf = (world: World) => {
  const known = world.swipes.length;
  return () => world.swipes.slice(known).map(({ to, action }) => `${action} ${nameOf(world, to)}`);
};

/** The card on top, in its place: those beneath it are hidden from whoever can't see it. */
async function sees(page: Page, name: string): Promise<void> {
  const hero = page.getByRole('heading', { name: `${name}, ` });
  await hero.waitFor();
  await until(`${name}'s card lies before the member`, () =>
    hero.evaluate((element) => {
      const card = element.closest('[data-testid="deck-card"]');
      return !!card && Math.abs(card.getBoundingClientRect().x) < 1 && getComputedStyle(card).opacity === '1';
    }),
  );
}

/** A press while a card is on its way is meant for that one. */
async function press(page: Page, name: string, answer: 'Like' | 'Pass'): Promise<void> {
  await sees(page, name);
  await page.waitForTimeout(350);
  await button(page, answer).click();
}

async function throwCard(page: Page, distance: number): Promise<void> {
  await page.mouse.move(195, 400);
  await page.mouse.down();
  await page.mouse.move(195 + distance / 2, 405, { steps: 4 });
  await page.mouse.move(195 + distance, 408, { steps: 4 });
  await page.mouse.up();
}

const isBarInSight = async (page: Page) => ((await tab(page, 'Matches').boundingBox())?.y ?? Infinity) < 844;

async function readOn(page: Page): Promise<void> {
  await page.mouse.move(195, 400);
  await until('the tab bar gives way to the reader', async () => {
    await page.mouse.wheel(0, 300);
    return !(await isBarInSight(page));
  });
}

test('a deck is swiped by finger and by button, and more people come before it ends', () =>
  atDeck(
    async ({ page, standin: { world } }) => {
      const swipes = swipesOf(world);
      await sees(page, 'Ruvarashe');
      for (const { privacy } of world.members) privacy.pausedUntil = null;
      await throwCard(page, 60);
      await page.waitForTimeout(350);
      await sees(page, 'Ruvarashe');
      await throwCard(page, 190);
      await sees(page, 'Sibongile');
      expect(await page.evaluate('phone.log.at(-1)')).toMatch(/^announce Sibongile, \d+$/);
      await page.waitForTimeout(350);
      await throwCard(page, -190);
      for (const name of ['Chiedza', 'Tsitsi', 'Yemurai', 'Rutendo', 'Tatenda', 'Fadzai']) {
        await press(page, name, 'Pass');
      }
      await sees(page, 'Shamiso');
      await until('the service knows of every swipe', () => swipes().length === 8);
      expect(swipes().slice(0, 3)).toEqual(['like Ruvarashe', 'pass Sibongile', 'pass Chiedza']);
    },
    (world) => {
      for (const { id, privacy } of world.members) if (id > 18) privacy.pausedUntil = tomorrow();
    },
  ));

test('the Tab key brings the tab bar back, and pushes nothing out of the window', () =>
  atDeck(async ({ page }) => {
    const header = heading(page, 'For You');
    await sees(page, 'Ruvarashe');
    const place = await header.boundingBox();
    await readOn(page);
    await button(page, 'Like').focus();
    await page.keyboard.press('Tab');
    expect(await header.boundingBox()).toEqual(place);
    await until('the tab bar is back', () => isBarInSight(page));
  }));

test('a match has its moment, once; a swipe can be taken back, also before the service has answered', () =>
  atDeck(async ({ page, standin: { world } }) => {
    const swipes = swipesOf(world);
    await press(page, 'Ruvarashe', 'Pass');
    await sees(page, 'Sibongile');
    await readOn(page);
    await button(page, 'Rewind').click();
    await until('the card that is back begins with the tab bar', () => isBarInSight(page));
    world.faults.push({ path: SWIPE, method: 'POST', times: 1, delayMs: 1500 });
    await press(page, 'Ruvarashe', 'Like');
    await sees(page, 'Sibongile');
    await until('the card that was being read begins at its top', () =>
      page
        .getByTestId('deck-card')
        .last()
        .evaluate((card) => [...card.querySelectorAll('*')].every(({ scrollTop }) => scrollTop === 0)),
    );
    await button(page, 'Rewind').click();
    await press(page, 'Ruvarashe', 'Like');
    await until('only the last like stands', () => swipes().join() === 'like Ruvarashe');

    await press(page, 'Sibongile', 'Like');
    const moment = page.getByText('You and Sibongile like each other.');
    await moment.waitFor();
    await button(page, 'Keep browsing').click();
    await sees(page, 'Chiedza');
    await button(page, 'Rewind').click();
    await answerAlert(page, "You matched, so this like can't be undone.");
    await sees(page, 'Chiedza');
    expect(await moment.count()).toBe(0);
    for (const name of ['Chiedza', 'Tsitsi', 'Yemurai', 'Rutendo', 'Tatenda', 'Fadzai'])
      await press(page, name, 'Pass');
    await press(page, 'Shamiso', 'Like');
    await button(page, 'Send a message').click();
    await field(page, 'Message').waitFor();
  }));

test('a swipe that fails brings its card back; who is blocked or reported leaves', () =>
  atDeck(async ({ page, standin: { world } }) => {
    const sheetFor = (name: string) => button(page, `Block ${name}`);
    const refusal = { status: 429, json: { detail: 'Too many requests' } };
    const refuseOnceOpen = async (route: Route) => {
      await sheetFor('Sibongile').waitFor();
      await route.fulfill(refusal);
    };
    await page.route(`**${SWIPE}`, refuseOnceOpen, { times: 1 });
    await press(page, 'Ruvarashe', 'Like');
    await sees(page, 'Sibongile');
    await button(page, 'Block or report').click();
    await answerAlert(page, "You're swiping too quickly.");
    await sheetFor('Sibongile').click();
    await answerAlert(page, 'Sibongile has been blocked.');
    expect(world.blocks.map(({ to }) => nameOf(world, to))).toEqual(['Sibongile']);
    await sees(page, 'Ruvarashe');
    await page.context().setOffline(true);
    await press(page, 'Ruvarashe', 'Like');
    await answerAlert(page, 'Cannot reach the server');
    await sees(page, 'Ruvarashe');
    await regainNetwork(page);
    world.faults.push({ path: SWIPE, times: 1, status: 503 });
    await press(page, 'Ruvarashe', 'Like');
    await answerAlert(page, "We've set their profile aside for now.");

    await sees(page, 'Chiedza');
    await button(page, 'Block or report').click();
    await page.getByRole('dialog').waitFor();
    await page.goBack();
    await sheetFor('Chiedza').waitFor({ state: 'detached' });
    await button(page, 'Block or report').click();
    await button(page, 'Report Chiedza').click();
    await heading(page, 'Report an Issue').waitFor();
  }));

test('without a network the deck opens from what the phone kept, and photos come with the network', () =>
  atDeck(async ({ page, restart }) => {
    await press(page, 'Ruvarashe', 'Pass');
    await sees(page, 'Sibongile');
    await loseNetwork(page);
    await restart();
    await tab(page, 'For You').click();
    await sees(page, 'Sibongile');
    await press(page, 'Sibongile', 'Pass');
    await answerAlert(page, 'Cannot reach the server');
    await sees(page, 'Sibongile');
    await regainNetwork(page);
    await until('her photo is there', () =>
      page.evaluate(() => [...document.images].some(({ naturalWidth, src }) => naturalWidth > 0 && src !== '')),
    );
    await press(page, 'Sibongile', 'Pass');
    await sees(page, 'Chiedza');
  }));

test('the song of the card in sight starts by itself, and ends with the card, the tab and the app', () =>
  atDeck(async ({ page, restart, emit }) => {
    const isQuiet = () => until('it is quiet', async () => (await playing(page)).length === 0);
    await sees(page, 'Ruvarashe');
    await page.evaluate(() => localStorage.setItem('livoza_profile_song_autoplay_v2', 'on'));
    await restart();
    // She has no song.
    await press(page, 'Ruvarashe', 'Pass');
    await sees(page, 'Sibongile');
    await hears(page, 0.5);
    await hearsAnotherAfter(page, () => button(page, 'Pass').click());
    await tab(page, 'Matches').click();
    await isQuiet();
    await tab(page, 'For You').click();
    await hears(page, 0.3);
    await emit('appState', 'background');
    await isQuiet();
  }));

test('each reason for a deck without people says what to do', () =>
  atDeck(
    async ({ page, standin: { world }, tendai, restart }) => {
      await heading(page, 'No one new right now').waitFor();
      // She lives far beyond the distance that he has chosen.
      for (const { profile, privacy } of world.members) if (profile.name === 'Yemurai') privacy.pausedUntil = null;
      await page.evaluate(() => localStorage.setItem('livoza_user_prefs', JSON.stringify({ maxDistance: 20 })));
      await restart();
      await sees(page, 'Yemurai');
      const notice = page.getByText('We found only a few exact matches.');
      await notice.waitFor();
      // Nobody can put that notice away, so it must leave room for name and buttons.
      for (const size of [
        { width: 360, height: 640 },
        { width: 320, height: 533 },
      ]) {
        await resizePhone(page, size);
        await restart();
        await sees(page, 'Yemurai');
        await until(
          'her name is in sight',
          async () => (await roomAboveButtons(page.getByRole('heading', { name: 'Yemurai, ' }))) > 120,
        );
        await until('she can be liked', () => isInSight(button(page, 'Like')));
      }
      // Whoever has read on doesn't find it on her face again.
      await notice.waitFor();
      await page.mouse.move(160, 250);
      await until('it makes room', async () => {
        await page.mouse.wheel(0, 300);
        return (await notice.count()) === 0;
      });

      tendai.privacy.pausedUntil = tomorrow();
      await restart();
      await heading(page, 'Your account is paused').waitFor();
      tendai.privacy.pausedUntil = null;
      tendai.photos = [];
      await restart();
      await heading(page, 'Profile info not complete').waitFor();
    },
    (world) => {
      for (const { id, privacy } of world.members) if (id > 1) privacy.pausedUntil = tomorrow();
    },
  ));

test('people whom the service could not name come by themselves once the network is back', () =>
  atDeck(
    async ({ page }) => {
      await heading(page, 'Unable to load profiles').waitFor();
      await page.context().setOffline(true);
      await regainNetwork(page);
      await button(page, 'Like').waitFor();
    },
    ({ faults }) => faults.push({ path: '/matching/feed', times: 1, status: 503, body: { detail: 'Try later.' } }),
  ));

test('whose place did not reach the service can send it again', () =>
  onPhone('harare', async ({ page, standin: { world }, restart, steer }) => {
    const [tendai] = world.members;
    if (tendai) tendai.profile.location = null;
    world.faults.push({ path: '/profiles/me/location', times: 99, status: 400 });
    await steer({ permissions: {} });
    await restart();
    await signIn(page, 'tendai@livoza.example');
    await answerAlert(page, 'Allow location so Livoza can refresh', 'Not now');
    await button(page, 'Dismiss how For You works').click();
    await button(page, 'Allow location').click();
    await answerAlert(page, "We couldn't refresh your location right now.");
    world.faults.length = 0;
    await button(page, 'Allow location').click();
    await button(page, 'Allow location').waitFor({ state: 'detached' });
  }));

test('what there is to say above the first card stands there with it, and never pushes it away', () =>
  onPhone('harare', async ({ page, standin: { world }, restart, steer }) => {
    const [tendai] = world.members;
    if (tendai) tendai.profile.location = null;
    await steer({ permissions: {} });
    await restart();
    await signIn(page, 'tendai@livoza.example');
    await answerAlert(page, 'Allow location so Livoza can refresh', 'Not now');
    await page.addInitScript(() => {
      const pushes: number[] = [];
      new PerformanceObserver((list) => {
        for (const { sources } of list.getEntries() as (PerformanceEntry & { sources: LayoutShiftSource[] })[]) {
          pushes.push(...sources.map(({ previousRect, currentRect }) => currentRect.y - previousRect.y));
        }
      }).observe({ type: 'layout-shift', buffered: true });
      Object.assign(globalThis, { pushes });
    });
    for (const name of ['Dismiss how For You works', 'Not now']) {
      await restart();
      // It comes two seconds after the start: on a slow phone, before the tap.
      await answerAlert(page, 'Allow location so Livoza can refresh', 'Not now');
      await button(page, name).waitFor();
      await page.waitForTimeout(1000);
      expect(await page.evaluate('pushes.filter((push) => push > 0)')).toEqual([]);
      await button(page, name).click();
    }
  }));

/** The first page as a careless service might send it. */
function spoil(page: FeedPage): unknown {
  const [first, second, third, ...others] = page.profiles;
  return {
    ...page,
    profiles: [
      { name: 'Nobody' },
      { ...first, photo_urls: [], photo_assets: [] },
      {
        ...second,
        name: 'Thando &amp; Co',
        bio: `Rock &#39;n&#39; roll ${'a'.repeat(400)}`,
        interests: ['x'.repeat(90), null, 'Tea &amp; cake'],
        prompts: 'none',
        photo_assets: [null, 7],
      },
      third,
      ...others,
    ],
  };
}

test('of a page with bad records everybody shows who can be shown', () =>
  onPhone('harare', async ({ page }) => {
    await page.route('**/matching/feed', async (route) => {
      const response = await route.fetch();
      await route.fulfill({ response, json: spoil(await response.json()) });
    });
    await signIn(page, 'tendai@livoza.example');
    await button(page, 'Dismiss how For You works').click();
    await sees(page, 'Thando & Co');
    await page.getByText("Rock 'n' roll").first().waitFor();
    await press(page, 'Thando & Co', 'Pass');
    await sees(page, 'Chiedza');
  }));
