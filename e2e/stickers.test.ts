import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { matchBetween } from '../standin/relations';
import { answerAlert } from './forms';
import { button, openScreen, signIn } from './member';
import { HOLD_MS } from './pace';
import { closeBrowser, inNoTime, onPhone, type Phone, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 1;
const RUDO = 2;

const onStickers = (journey: (phone: Phone & { open: () => Promise<void> }) => Promise<void>) =>
  onPhone('harare', async (phone) => {
    const { page, standin } = phone;
    await signIn(page, 'tendai@livoza.example');
    const open = async () => {
      await openScreen(page, 'Chat', { matchId: matchBetween(standin.world, TENDAI, RUDO)?.id });
      await button(page, 'Stickers').click();
    };
    await open();
    await journey({ ...phone, open });
  });

const tabOf = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });
const sentBodies = ({ standin }: Phone) =>
  matchBetween(standin.world, TENDAI, RUDO)?.messages.flatMap(({ from, body }) => (from === TENDAI ? [body] : [])) ??
  [];

test('a sticker is sent by a press, shows large while it is held, and comes first the next time', () =>
  onStickers(async (phone) => {
    const { page, restart, open } = phone;
    await tabOf(page, 'Mazita').and(page.locator('[aria-selected="true"]')).waitFor();
    const heart = button(page, 'Send sticker: a red heart');
    const before = sentBodies(phone).length;
    await heart.click({ delay: HOLD_MS });
    // A slow press would hold it.
    await page.clock.install();
    await inNoTime(page, () => heart.dblclick());
    await page.waitForTimeout(500);
    await button(page, 'Send sticker: a cup of tea').click();
    await until('two stickers arrived', () => sentBodies(phone).length === before + 2);
    expect(sentBodies(phone).slice(-2)).toEqual([
      expect.stringMatching(/\/heart\.webp$/),
      expect.stringMatching(/\/tea\.webp$/),
    ]);

    await restart();
    await open();
    await tabOf(page, 'Recent').and(page.locator('[aria-selected="true"]')).waitFor();
    const shown = page.getByRole('button', { name: /^Send sticker/ });
    expect(await shown.evaluateAll((all) => all.map((one) => one.getAttribute('aria-label')))).toEqual([
      'Send sticker: a cup of tea',
      'Send sticker: a red heart',
    ]);
  }));

test('a picture becomes a sticker, which is offered to everyone and deleted', () =>
  onStickers(async (phone) => {
    const { page, standin } = phone;
    const picture = join(__dirname, '..', 'standin', 'photos', 'tendai-1-full.jpg');
    const make = async () => {
      const chooser = page.waitForEvent('filechooser');
      await button(page, 'Make a sticker').click();
      await (await chooser).setFiles(picture);
    };
    await tabOf(page, 'Your stickers').click();
    await page.getByText(/^Make stickers from your own pictures/).waitFor();
    standin.world.faults.push({
      path: '/stickers/mine',
      times: 1,
      status: 422,
      body: { detail: 'Too dark to cut out.' },
    });
    await make();
    await answerAlert(page, 'Too dark to cut out.');
    // It takes its time, and the member looks at the keyboard meanwhile.
    standin.world.faults.push({ path: '/stickers/mine', times: 1, delayMs: 1500 });
    await make();
    await button(page, 'Show the keyboard').click();
    await button(page, 'Stickers').click();
    await tabOf(page, 'Your stickers').click();
    const own = button(page, 'Send sticker');
    await own.click();
    await until('the own sticker arrived', () => /\/st-\d+\.webp$/.test(sentBodies(phone).at(-1) ?? ''));

    await own.click({ delay: HOLD_MS });
    await answerAlert(page, 'Only you can send this sticker.', 'Offer to everyone');
    await until('it was offered', () => standin.world.stickers[0]?.offerStatus === 'offered');
    await own.click({ delay: HOLD_MS });
    await answerAlert(page, 'Our team is looking at it.', 'Delete');
    await own.waitFor({ state: 'detached' });
    expect(standin.world.stickers).toEqual([]);
  }));
