import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { mock } from 'node:test';
import { type BrowserContextOptions, chromium } from 'playwright-core';
import { heading } from '../e2e/forms';
import { button, openScreen, signIn, submitLogin, tab } from '../e2e/member';
import { closeBrowser, onPhone, type Phone, until } from '../e2e/phone';
import { answerPages, FIRST_QUESTION, PAGES } from '../e2e/wizard';
import { addMessage } from '../standin/conversations';
import type { Member } from '../standin/members';
import { pictureUrl } from '../standin/profileViews';
import { matchBetween } from '../standin/relations';
import type { SeedName } from '../standin/seeds';
import { stickerUrl } from '../standin/stickerRoutes';
import type { World } from '../standin/world';
import { bundle, PAGE_FOLDER, ROOT } from './bundle';
import { findChromium } from './chromium';
import { toWebp } from './webp';

const PICTURE = join(ROOT, 'docs', 'screens.webp');

/** A Monday afternoon in Harare, for the service and for the phones: each picture shows the same times. */
const MOMENT = new Date('2026-09-14T15:20:00+02:00');
const MINUTE_MS = 60_000;

const DEVICE: BrowserContextOptions = {
  // At this height no screen ends in the middle of a line.
  viewport: { width: 412, height: 902 },
  deviceScaleFactor: 2,
  locale: 'en-ZW',
  timezoneId: 'Africa/Harare',
  reducedMotion: 'reduce',
};

/** What the system draws into the room that the app leaves it: the battery, and the navigation buttons. */
const SYSTEM_BARS = `<svg viewBox="0 0 412 902">
  <rect x="360" y="14" width="22" height="11" rx="3"/><path d="M364 19.5h11" stroke-width="5"/><path d="M385 18v3"/>
  <path d="M110 871v14l-12-7z"/><circle cx="206" cy="878" r="7"/><rect x="302" y="871.5" width="13" height="13" rx="2"/>
</svg>`;

const HIKE = 'Morning hike to the painted cave';
const FREE_TIMES = 'When are you usually free?';
const LAST_WORDS = 'Front seat, window open';

/**
 * `npx tsx scripts/readmePicture.ts` builds the app, uses it as two members do, and lays four of their screens side by
 * side for the README; the result is committed.
 */
async function main(): Promise<void> {
  const built = await bundle('web', PAGE_FOLDER);
  if (!built.ok) throw new Error(built.output);
  mock.timers.enable({ apis: ['Date'], now: MOMENT });
  const screens = [...(await photograph('harare', showTendai)), ...(await photograph('gates', showNewcomer))];
  await closeBrowser();
  await mkdir(dirname(PICTURE), { recursive: true });
  await writeFile(PICTURE, await layOut(screens));
}

/** Keeps the screen as it is once it has come to rest. */
type Keep = () => Promise<void>;

async function photograph(seed: SeedName, show: (phone: Phone, keep: Keep) => Promise<void>): Promise<Buffer[]> {
  const screens: Buffer[] = [];
  const journey = async (phone: Phone) => {
    const { page, restart } = phone;
    await page.clock.install({ time: MOMENT });
    await restart();
    await show(phone, async () => {
      let screen = await page.screenshot();
      await until('the screen is at rest', async () => {
        await page.waitForTimeout(700);
        const before = screen;
        screen = await page.screenshot();
        return screen.equals(before);
      });
      screens.push(screen);
    });
  };
  await onPhone(seed, journey, { device: DEVICE });
  return screens;
}

async function showTendai({ page, standin: { world } }: Phone, keep: Keep): Promise<void> {
  const [tendai, rudo] = [memberNamed(world, 'Tendai'), memberNamed(world, 'Rudo')];
  putFirstInDeck(world, memberNamed(world, 'Zanele'));
  talkOfNyanga(world, tendai, rudo);
  // He has a place there already, and would be offered none.
  for (const meet of world.meets) meet.places = meet.places.filter(({ member }) => member !== tendai.id);

  await signIn(page, 'tendai@livoza.example');
  await button(page, 'Dismiss how For You works').click();
  await keep();

  await openScreen(page, 'Chat', {
    matchId: matchBetween(world, tendai.id, rudo.id)?.id,
    userId: rudo.id,
    name: rudo.profile.name,
  });
  await page.getByText(LAST_WORDS).waitFor();
  await keep();
  await button(page, 'Back').click();

  await tab(page, 'Meets').click();
  await button(page, `View ${HIKE}`).first().click();
  await heading(page, HIKE).waitFor();
  await keep();
}

async function showNewcomer({ page }: Phone, keep: Keep): Promise<void> {
  await submitLogin(page, 'newcomer@livoza.example');
  await answerPages(page, FIRST_QUESTION, FREE_TIMES);
  await PAGES.find(({ title }) => title === FREE_TIMES)?.fill(page);
  await keep();
}

function memberNamed(world: World, name: string): Member {
  const member = world.members.find(({ profile }) => profile.name === name);
  if (!member) throw new Error(`${name} has moved away.`);
  return member;
}

/** The service introduces people in the order of its list. */
function putFirstInDeck(world: World, member: Member): void {
  world.members = [member, ...world.members.filter((one) => one !== member)];
  member.profile.bio += ' On Sundays I cook for whoever lost.';
}

/** In place of what the two wrote in the seed, whose emojis not every machine can draw. */
function talkOfNyanga(world: World, { id: tendai }: Member, { id: rudo }: Member): void {
  const match = matchBetween(world, tendai, rudo);
  if (!match) throw new Error('The two have not met.');
  const kombi = stickerUrl(world, memberNamed(world, 'Tendai'), 4);
  const said = [
    { from: rudo, type: 'image', body: pictureUrl(world, 'meet-nyanga'), width: 800, height: 500 },
    { from: rudo, body: 'Nyanga, last month. My sister hugged a stranger in that mist' },
    {
      from: tendai,
      body: 'Three of us are driving up next week. There is a lodge with a fireplace and terrible board games',
    },
    { from: rudo, body: 'I am very good at terrible board games' },
    { from: tendai, type: 'image', body: kombi, width: 512, height: 512 },
    { from: rudo, body: LAST_WORDS },
  ];
  match.messages = [];
  for (const [index, message] of said.entries()) {
    const at = new Date(MOMENT.getTime() - (said.length - index) * 2 * MINUTE_MS).toISOString();
    addMessage(world, match, { ...message, at, deliveredAt: at, readAt: at });
  }
}

/** On no ground of its own, for light pages and dark ones. */
async function layOut(screens: readonly Buffer[]): Promise<Buffer> {
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
  const page = await browser.newPage({ viewport: { width: 1000, height: 600 }, deviceScaleFactor: 2 });
  const phones = screens.map(
    (screen) => `<figure><img src="data:image/png;base64,${screen.toString('base64')}">${SYSTEM_BARS}</figure>`,
  );
  await page.setContent(`<style>
    body { margin: 0; }
    main { display: flex; justify-content: space-between; }
    figure { position: relative; margin: 0; width: 236px; border-radius: 22px; overflow: hidden; }
    figure::after { content: ''; position: absolute; inset: 0; border: 1.5px solid #8d7f8d; border-radius: inherit; }
    img { display: block; width: 100%; }
    svg { position: absolute; inset: 0; fill: none; stroke: #4a3a4a; stroke-width: 2; stroke-linejoin: round; }
  </style><main>${phones.join('')}</main>`);
  const picture = await toWebp(page, await page.locator('main').screenshot({ omitBackground: true }));
  await browser.close();
  return picture;
}

void main();
