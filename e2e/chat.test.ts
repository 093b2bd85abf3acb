import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { addMessage } from '../standin/conversations';
import { cutSockets, tell } from '../standin/live';
import { addMatch, endMatch, matchBetween } from '../standin/relations';
import type { Match, World } from '../standin/world';
import { button, openScreen, signIn, tab } from './member';
import { HOLD_MS } from './pace';
import { closeBrowser, inNoTime, isInSight, onPhone, type Phone, resizePhone, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 1;
const RUDO = 2;

const message = (page: Page, text: string): Locator => page.getByTestId('message').filter({ hasText: text });
const field = (page: Page): Locator => page.getByLabel('Message', { exact: true });

async function write(page: Page, text: string): Promise<void> {
  await field(page).fill(text);
  await button(page, 'Send').click();
  await message(page, text).waitFor();
}

function matchOf(world: World): Match {
  const match = matchBetween(world, TENDAI, RUDO);
  if (!match) throw new Error('The two have not met.');
  return match;
}

const bodiesBy = (match: Match, author: number): string[] =>
  match.messages.flatMap(({ from, body }) => (from === author ? [body] : []));

const openChat = (page: Page, match: Match, params: object = {}): Promise<void> =>
  openScreen(page, 'Chat', { matchId: match.id, ...params });

async function pickPhoto(page: Page): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Send a photo').click();
  const buffer = await readFile(join(__dirname, '..', 'standin', 'photos', 'rudo-2-full.jpg'));
  await (await chooser).setFiles([{ name: 'me.jpg', mimeType: 'image/jpeg', buffer }]);
  await button(page, 'Send image').click();
}

/** The place of a row on the screen, which must not change under the reader's eyes. */
const topOf = async (row: Locator): Promise<number> => Math.round((await row.boundingBox())?.y ?? Number.NaN);

async function openBoth(phone: Phone): Promise<{ tendai: Page; rudo: Page; match: Match }> {
  const match = matchOf(phone.standin.world);
  const other = await phone.another();
  await Promise.all([signIn(phone.page, 'tendai@livoza.example'), signIn(other.page, 'rudo@livoza.example')]);
  await Promise.all([
    openChat(phone.page, match, { userId: RUDO, name: 'Rudo' }),
    openChat(other.page, match, { userId: TENDAI, name: 'Tendai' }),
  ]);
  await Promise.all([field(phone.page).waitFor(), field(other.page).waitFor()]);
  return { tendai: phone.page, rudo: other.page, match };
}

test('two members write, see each other type and read, answer, react and delete', () =>
  onPhone('harare', async (phone) => {
    await phone.page.clock.install();
    await phone.restart();
    const { tendai, rudo, match } = await openBoth(phone);

    await inNoTime(tendai, async () => {
      await field(rudo).pressSequentially('On my', { delay: 30 });
      await tendai.getByText('Rudo is typing...').waitFor({ state: 'attached' });
      // It fades in.
      await tendai.clock.runFor(1000);
      await tendai.getByText('Rudo is typing...').waitFor();
    });
    await write(rudo, 'On my way');
    await message(tendai, 'On my way').getByLabel('Rudo: On my way').waitFor();
    expect(await tendai.evaluate('phone.log')).toContain('announce Rudo: On my way');
    await tendai.getByText('Rudo is typing...').waitFor({ state: 'detached' });
    await message(rudo, 'On my way').getByLabel('Read').waitFor();

    await message(tendai, 'On my way').click({ delay: HOLD_MS });
    await button(tendai, 'React 🔥').click();
    await message(rudo, 'On my way').getByLabel('🔥 1').waitFor();

    await message(tendai, 'On my way').click({ delay: HOLD_MS });
    await button(tendai, 'Reply').click();
    await write(tendai, 'Take your time');
    await message(rudo, 'Take your time').getByLabel('Answer to You: On my way').waitFor();

    await pickPhoto(rudo);
    const photo = tendai.getByLabel('Photo', { exact: true });
    await photo.last().waitFor();
    expect(match.messages.at(-1)).toMatchObject({ from: RUDO, type: 'image', width: expect.any(Number) });
    await photo.last().click();
    await button(tendai, 'Close photo').click();
    await button(tendai, 'Close photo').waitFor({ state: 'detached' });

    await message(tendai, 'Take your time').click({ delay: HOLD_MS, position: { x: 20, y: 75 } });
    await button(tendai, 'Delete').click();
    await button(tendai, 'Delete').click();
    await message(tendai, 'Take your time').waitFor({ state: 'detached' });
    await until('the service hides it', () => match.messages.some(({ hiddenFor }) => hiddenFor.includes(TENDAI)));
    expect(await message(rudo, 'Take your time').count()).toBe(1);

    // It arrives while the member is asked whether to delete it.
    const question = tendai.getByRole('alertdialog');
    await tendai.route(`**/messages/${match.id}`, async (route) => {
      if (route.request().method() === 'POST') await question.waitFor();
      await route.fallback();
    });
    await write(tendai, 'Wrong chat');
    await message(tendai, 'Wrong chat').click({ delay: HOLD_MS });
    await button(tendai, 'Delete').click();
    await message(tendai, 'Wrong chat').getByLabel('Read').waitFor();
    await question.getByRole('button', { name: 'Delete' }).click();
    await message(tendai, 'Wrong chat').waitFor({ state: 'detached' });

    await useKeyboard(rudo);
    await openChat(rudo, match);
    await field(rudo).waitFor();
    await rudo.goBack();
    await tab(rudo, 'Profile').waitFor();
  }));

/** The conversation is one stop on the way to the field; Escape closes what is open, and then leaves the chat. */
async function useKeyboard(page: Page): Promise<void> {
  const { keyboard } = page;
  const hasFocus = (place: Locator) => place.evaluate((element) => element.contains(document.activeElement));
  await button(page, 'Back').focus();
  const stops = new Set<string>();
  while (!(await hasFocus(field(page)))) {
    await keyboard.press('Tab');
    const stop = await page.evaluate(() => document.activeElement?.closest('[data-testid="message"]')?.textContent);
    if (typeof stop === 'string') stops.add(stop);
  }
  expect(stops.size).toBe(1);
  while (!(await hasFocus(page.getByTestId('messages')))) await keyboard.press('Shift+Tab');
  for (let row = 0; row < 2; row += 1) await keyboard.press('ArrowUp');
  await until('the second message above has the focus', () => hasFocus(message(page, 'Take your time')));
  await keyboard.press('Enter');
  const options = page.getByRole('dialog', { name: 'Message options' });
  await options.waitFor();
  await keyboard.press('Escape');
  await options.waitFor({ state: 'detached' });
  await field(page).press('Escape');
  await tab(page, 'Profile').waitFor();
}

/** Instead of what the two had written. */
function writeLines(world: World, match: Match, count: number): void {
  match.messages.length = 0;
  const start = Date.now() - 3_000_000_000;
  for (let number = 1; number <= count; number += 1) {
    const at = new Date(start + number * 60_000).toISOString();
    const from = number % 3 ? RUDO : TENDAI;
    addMessage(world, match, { from, body: `Line ${number}.`, at, readAt: at, deliveredAt: at });
  }
}

test('the reader stays where they are: older messages come, new ones arrive, and a quote leads far up and back', () =>
  onPhone('harare', async ({ page, standin: { world } }) => {
    const match = matchOf(world);
    writeLines(world, match, 1500);
    const [, , quoted] = match.messages;
    addMessage(world, match, {
      from: RUDO,
      body: 'You remember this?',
      replyTo: { id: quoted?.id ?? 0, sender_id: TENDAI, body: 'Line 3.' },
    });
    await signIn(page, 'tendai@livoza.example');
    await openChat(page, match);
    await message(page, 'You remember this?').waitFor();

    // The first rows fill little more than the screen.
    await message(page, 'Line 1445.').waitFor({ state: 'attached' });
    await page.mouse.move(195, 400);
    await page.mouse.wheel(0, -2500);
    await button(page, 'Go to the newest message').waitFor();
    await page.waitForTimeout(600);
    const rows = page.getByTestId('message');
    const tops = await rows.evaluateAll((all) => all.map((row) => row.getBoundingClientRect().top));
    const text = await rows.nth(tops.findIndex((top) => top > 300 && top < 500)).innerText();
    const read = message(page, text.split('.')[0] ?? '').first();
    const before = await topOf(read);
    const { id } = addMessage(world, match, { from: RUDO, body: 'Are you there?' });
    const frame = { match_id: match.id, message_id: id, from: RUDO, created_at: new Date().toISOString() };
    tell(world, TENDAI, { type: 'message', ...frame, body: 'Are you there?' });
    await until('the phone has it', () => match.messages.at(-1)?.readAt !== null);
    expect(await topOf(read)).toBe(before);

    await button(page, 'Go to the newest message').click();
    await message(page, 'Are you there?').waitFor();
    await page.getByLabel('Answer to You: Line 3.').click();
    const found = page.getByTestId('message').filter({ hasText: /^Line 3\./ });
    await found.waitFor();
    await page.waitForTimeout(500);
    expect(await topOf(found)).toBeGreaterThan(60);
    expect(await topOf(found)).toBeLessThan(700);
    await button(page, 'Go to the newest message').click();
    await message(page, 'Are you there?').waitFor();

    const hear = async (body: string) => {
      const { id: messageId } = addMessage(world, match, { from: RUDO, body });
      tell(world, TENDAI, { ...frame, type: 'message', message_id: messageId, body });
      await message(page, body).waitFor({ state: 'attached' });
      await page.waitForTimeout(1000);
      return topOf(message(page, body));
    };
    await page.waitForTimeout(700);
    const newestTop = await hear('At the end.');
    await page.mouse.move(195, 400);
    await page.mouse.wheel(0, -100);
    await page.waitForTimeout(300);
    const reading = await topOf(message(page, 'Are you there?'));
    expect(await hear('While you read.')).toBeGreaterThan(newestTop + 50);
    expect(await topOf(message(page, 'Are you there?'))).toBe(reading);
  }));

test('nothing that was written is lost: a cut socket, a lost answer, a killed app, a draft', () =>
  onPhone('harare', async (phone) => {
    const { tendai, rudo, match } = await openBoth(phone);
    const { world, origin } = phone.standin;
    const before = bodiesBy(match, TENDAI).length;

    cutSockets(world);
    await write(tendai, 'First try');
    await tendai.route(
      `${origin}/messages/${match.id}`,
      async (route) => {
        cutSockets(world, TENDAI);
        await route.fetch();
        await route.abort();
      },
      { times: 1 },
    );
    await write(tendai, 'Second try');
    await message(rudo, 'Second try').waitFor();

    // The app dies behind another one while the photo is on its way, and with half a sentence just typed.
    world.faults.push({ method: 'PUT', path: '/uploads', times: 1, delayMs: 15_000 });
    await pickPhoto(tendai);
    // A text doesn't wait for it.
    await write(tendai, 'Third try');
    await message(rudo, 'Third try').waitFor();
    // Back for a moment only.
    await phone.emit('appState', 'background');
    await phone.emit('appState', 'active');
    await field(tendai).fill('Half a sen');
    await phone.emit('appState', 'background');
    await tendai.waitForTimeout(600);
    await phone.restart();
    await openChat(tendai, match);
    await until('the photo arrives', () => bodiesBy(match, TENDAI).length >= before + 4);
    expect(await field(tendai).inputValue()).toBe('Half a sen');
    const [photo, ...texts] = bodiesBy(match, TENDAI).slice(before).reverse();
    expect([texts.reverse(), photo?.startsWith('https://')]).toEqual([['First try', 'Second try', 'Third try'], true]);
    for (const text of ['First try', 'Second try', 'Third try']) expect(await message(tendai, text).count()).toBe(1);
  }));

test('a message that the service refuses says so and can be sent again; one that it can’t take now just waits', () =>
  onPhone('harare', async ({ page, restart, standin: { world } }) => {
    await page.clock.install();
    await restart();
    const match = matchOf(world);
    await signIn(page, 'tendai@livoza.example');
    await openChat(page, match);
    world.faults.push({ method: 'POST', path: `/messages/${match.id}`, times: 1, status: 400, body: { detail: 'No' } });
    await write(page, 'Once more');
    await button(page, 'Not sent. Retry message').click();
    await message(page, 'Once more')
      .getByLabel('Delivered')
      .or(message(page, 'Once more').getByLabel('Sent'))
      .waitFor();
    expect(bodiesBy(match, TENDAI).filter((body) => body === 'Once more')).toHaveLength(1);

    world.faults.push({ method: 'POST', path: `/messages/${match.id}`, times: 2, status: 503 });
    await inNoTime(page, async () => {
      await write(page, 'No hurry');
      await message(page, 'No hurry').getByText('Waiting').waitFor();
      expect(await button(page, 'Not sent. Retry message').count()).toBe(0);
    });
    await until('it leaves by itself', () => bodiesBy(match, TENDAI).includes('No hurry'));
  }));

test('a conversation that ends under the reader says so and leaves nothing open, and begins anew with a new match', () =>
  onPhone('harare', async ({ page, emit, standin: { world } }) => {
    const match = matchOf(world);
    await signIn(page, 'tendai@livoza.example');
    await openChat(page, match, { userId: RUDO, name: 'Rudo' });
    await field(page).fill('I was about to');
    await button(page, 'Stickers').click();
    await page.getByTestId('message').last().click({ delay: HOLD_MS });
    const options = page.getByRole('dialog', { name: 'Message options' });
    await options.waitFor();
    endMatch(world, match);
    const ended = page.getByText("You're no longer matched, so messages can't be sent here.");
    await ended.waitFor();
    await options.waitFor({ state: 'detached' });
    expect(await field(page).count()).toBe(0);
    await emit('hardwareBack', undefined);
    await ended.waitFor({ state: 'detached' });

    const anew = addMatch(world, [TENDAI, RUDO]);
    await openChat(page, anew, { userId: RUDO, name: 'Rudo' });
    await page.getByText('Say hi to Rudo').waitFor();
    await page.getByLabel(/^Use opener: Sadza/).click();
    await button(page, 'Send').click();
    await until('it arrives', () => bodiesBy(anew, TENDAI).length === 1);
  }));

test('odd messages are drawn and do no harm', () =>
  onPhone('harare', async ({ page, standin }) => {
    const { world, origin } = standin;
    const match = matchOf(world);
    addMessage(world, match, { from: RUDO, body: 'long '.repeat(2000) });
    addMessage(world, match, { from: RUDO, body: 'مرحبا كيف حالك اليوم يا صديقي' });
    addMessage(world, match, { from: RUDO, type: 'hologram', body: 'From a later version' });
    addMessage(world, match, { from: RUDO, type: 'hologram', body: '' });
    addMessage(world, match, { from: RUDO, type: 'image', body: `${origin}/nothing-there.jpg` });
    await signIn(page, 'tendai@livoza.example');
    await openChat(page, match);
    await message(page, 'From a later version').waitFor();
    await message(page, 'This message can’t be shown.').waitFor();
    tell(world, TENDAI, { type: 'message_reaction', match_id: match.id, message_id: 99_999_999, reactions: 'none' });
    tell(world, TENDAI, { type: 'message', match_id: match.id, message_id: 'x', body: 7 });
    const frame = await page.getByLabel('Photo', { exact: true }).boundingBox();
    expect([frame?.width, frame?.height]).toEqual([220, 236]);
    await write(page, 'Still here');
  }));

test('a saved chat asks a failing service for older messages once, and again when the reader goes for them', () =>
  onPhone('harare', async ({ page, standin: { world }, restart }) => {
    const match = matchOf(world);
    match.messages.length = 10;
    await signIn(page, 'tendai@livoza.example');
    await openChat(page, match);
    await page.getByTestId('message').nth(9).waitFor({ state: 'attached' });
    // Slow enough for the spinner to change the length of the list.
    world.faults.push({ path: '/messages/', times: Number.POSITIVE_INFINITY, status: 500, delayMs: 100 });
    await resizePhone(page, { width: 360, height: 640 });
    await restart();
    let olderCalls = 0;
    page.on('request', (request) => {
      if (request.url().includes('before_id')) olderCalls += 1;
    });
    await openChat(page, match);
    const notice = page.getByText('Messages couldn’t refresh.');
    await notice.waitFor({ timeout: 60_000 });
    expect(olderCalls).toBe(1);
    await page.mouse.move(180, 400);
    await page.mouse.wheel(0, -2000);
    await until('they are asked for again', () => olderCalls === 2);
  }));

const retryOlder = (page: Page): Locator => button(page, 'Older messages didn’t load. Try again');

/** Tendai in a long chat whose older messages don't load. */
const inCutChat = (journey: (page: Page) => Promise<void>) =>
  onPhone('harare', async ({ page, standin: { world } }) => {
    const match = matchOf(world);
    writeLines(world, match, 300);
    await signIn(page, 'tendai@livoza.example');
    await page.route(/before_id/, (route) => route.abort());
    await openChat(page, match);
    await message(page, 'Line 300.').waitFor();
    await journey(page);
  });

async function goToOldest(page: Page): Promise<void> {
  await page.mouse.move(195, 400);
  await until('the reader has come to the oldest', async () => {
    await page.mouse.wheel(0, -3000);
    // It comes above what was the oldest a moment ago.
    return (await retryOlder(page).isVisible()) && isInSight(retryOlder(page));
  });
}

test('where older messages don’t load, the oldest doesn’t pass for the first: a tap brings those before it', () =>
  inCutChat(async (page) => {
    await goToOldest(page);
    await page.unroute(/before_id/);
    await retryOlder(page).click();
    await message(page, 'Line 99.').waitFor({ state: 'attached' });
  }));

test('the notice of a message that waits for the network doesn’t hide that older ones didn’t load', () =>
  inCutChat(async (page) => {
    await page.context().setOffline(true);
    await write(page, 'On my way');
    await page.getByText('1 message waiting to send').waitFor();
    await goToOldest(page);
  }));
