/*
 * Takes the conversation list, the Daily requests and the likes through new messages, a lost
 * network, refusals, blocks and unmatches. Most journeys start in onMatches, with Tendai signed in
 * and the list on the screen. They act partly through the app and partly on the service's world
 * directly, then compare rows, badges, stored data and that world. A row is found by its
 * accessible label, which carries the name, the unread count, the last message and the time, so
 * one label checks several things at once.
 */
import type { Locator, Page } from 'playwright-core';
import { deliverMessage } from '../standin/conversations';
import { matchBetween } from '../standin/relations';
import { TestPhone } from '../standin/testPhone';
import type { World } from '../standin/world';
import { answerAlert, field, heading } from './forms';
import { readPhone } from './lab';
import { button, openScreen, signIn, tab } from './member';
import { closeBrowser, endApp, holdAnswer, loseNetwork, onPhone, type Phone, regainNetwork, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

/**
 * Rudo's button shows that the list has loaded, so requests and changes that a journey watches for
 * come after the first load.
 */
const onMatches = (journey: (phone: Phone) => Promise<void>) =>
  onPhone('harare', async (phone) => {
    await signIn(phone.page, TENDAI);
    await tab(phone.page, 'Matches').click();
    await button(phone.page, "Rudo's profile").waitFor();
    await journey(phone);
  });

/** The conversations from top to bottom, as a screen reader reads them. */
const rows = (page: Page): Promise<string[]> =>
  page
    .getByRole('button', { name: /, (\d+:\d\d [AP]M|Yesterday|\w{3})$/ })
    .evaluateAll((found) => found.map((row) => row.getAttribute('aria-label') ?? ''));
/**
 * The name becomes part of a pattern and has to be followed by a comma and a space. It may
 * therefore be a longer start of the label, such as "Tariro, 1 unread", but characters with a
 * meaning in patterns would not be taken literally.
 */
const row = (page: Page, name: string): Locator => page.getByRole('button', { name: new RegExp(`^${name}, `) });
const segment = (page: Page, name: string): Locator => page.getByRole('tab', { name, exact: true });
/**
 * A name that nobody has gives 0 instead of an error.
 */
const idOf = (world: World, name: string): number =>
  world.members.find(({ profile }) => profile.name === name)?.id ?? 0;

test('two members write at once: their rows rise, a refresh asks for the news alone, and all of it is there offline', () =>
  onMatches(async ({ page, standin, restart }) => {
    // Each request for the list is noted as its last path segment and whether it carries "since":
    // /matching/matches/summary-delta?since=5 becomes "summary-delta true".
    const lists: string[] = [];
    page.on('request', (request) => {
      const { pathname, searchParams } = new URL(request.url());
      if (pathname.startsWith('/matching/matches'))
        lists.push(`${pathname.split('/').at(-1)} ${searchParams.has('since')}`);
    });
    // The other members write through phones of their own, so the messages take the service's
    // usual road. The 1 is Tendai's id.
    const write = async (name: string, bodies: string[]) => {
      const phone = await new TestPhone(standin).signIn(`${name.toLowerCase()}@livoza.example`);
      const match = matchBetween(standin.world, 1, idOf(standin.world, name));
      for (const body of bodies) await phone.ask('POST', `/messages/${match?.id}`, { body });
    };
    await Promise.all([write('Nyasha', ['Mhoro', 'The plants say hi']), write('Tariro', ['Court is in session'])]);
    await row(page, 'Nyasha, 2 unread, The plants say hi').waitFor();
    await row(page, 'Tariro, 1 unread, Court is in session').waitFor();
    const [first, second, third] = await rows(page);
    // Both write at the same time and either may end on top, so the two names are sorted before
    // they are compared. Rudo, who was not written to, must come third.
    expect([first, second].map((name) => name?.split(',')[0]).sort()).toEqual(['Nyasha', 'Tariro']);
    expect(third).toMatch(/^Rudo, 2 unread/);
    await until('the news is asked for', () => lists.length > 0);
    // Five more seconds leave time for a surplus request. The exact comparison then fails on a
    // second refresh as well as on one for the full list.
    await page.waitForTimeout(5000);
    expect(lists).toEqual(['summary-delta true']);

    await row(page, 'Nyasha').click();
    await page.getByText('The plants say hi').filter({ visible: true }).last().waitFor();
    await button(page, 'Back').filter({ visible: true }).last().click();
    // Without an unread count between name and message, the label says that opening the chat has
    // marked it as read.
    await page.getByRole('button', { name: /^Nyasha, The plants say hi/ }).waitFor();

    // Only the service's own paths are cut, judged by their first segment. The page and its script
    // still load, so the app can restart and has to live on what it saved.
    await page.route(
      ({ pathname }) => /^\/(app|auth|blocks|daily|matching|messages|profiles)\b/.test(pathname),
      (route) => route.abort(),
    );
    await restart();
    await tab(page, 'Matches').click();
    await page.getByText('Showing saved matches. We’ll refresh automatically.').waitFor();
    await row(page, 'Tariro, 1 unread').waitFor();
    await page.getByRole('button', { name: /^Nyasha, The plants say hi/ }).waitFor();
    // Handlers that are still running are waited for, so that none of them aborts the retry.
    await page.unrouteAll({ behavior: 'wait' });
    await button(page, 'Retry matches refresh').click();
    await page.getByText('Showing saved matches.').waitFor({ state: 'detached' });
  }));

test('who answers without a network still sees what came before that arrived, and which answer never did', () =>
  onPhone('harare', async ({ page, standin }) => {
    const { world, origin } = standin;
    const [rudo, chipo] = ['Rudo', 'Chipo'].map((name) => matchBetween(world, 1, idOf(world, name)));
    if (!rudo || !chipo) throw new Error('Some have not met.');
    const back = () => button(page, 'Back').filter({ visible: true }).last().click();
    await signIn(page, TENDAI);
    // The map starts listening before the tab is pressed, and finished() waits for the whole body.
    // Both chats are therefore on the phone before the network goes.
    const areHere = [rudo, chipo].map(async ({ id }) => {
      const answer = await page.waitForResponse((given) => new URL(given.url()).pathname === `/messages/${id}`);
      await answer.finished();
    });
    await Promise.all([tab(page, 'Matches').click(), ...areHere]);
    await loseNetwork(page);
    for (const name of ['Rudo', 'Chipo']) {
      await row(page, name).click();
      await field(page, 'Message').fill('See you there');
      await button(page, 'Send').click();
      await back();
      await row(page, `${name}, See you there`).waitFor();
    }
    await endApp(page);
    // A page that ends forgets that it has no network, and would still send.
    world.faults.push({ path: '/', times: Number.POSITIVE_INFINITY, cut: true });
    await page.goto(`${origin}/metadata.json`);
    // The app's page has been left by now, so it cannot send the two waiting messages when the
    // service answers again.
    world.faults.length = 0;

    deliverMessage(world, chipo, { from: idOf(world, 'Chipo'), body: 'Not today, sorry!' });
    // Only the first message posted to Rudo is refused. Hers has to end as "Not sent", while the
    // one to Chipo goes through.
    world.faults.push({ method: 'POST', path: `/messages/${rudo.id}`, times: 1, status: 422 });
    // The app asks one chat after the other: Chipo's has to wait until the answer to her has arrived.
    const letGo = holdAnswer(world, { method: 'GET', path: `/messages/${rudo.id}` });
    await regainNetwork(page);
    await page.goto(`${origin}/phone`);
    await tab(page, 'Matches').click();
    // While the answer for Rudo's chat is held, Tendai's message must already reach Chipo. Held
    // back until then, it cannot hide that one chat waits for the other.
    await until('the answer arrives', () => chipo.messages.at(-1)?.body === 'See you there');
    letGo();
    await row(page, 'Rudo, Not sent: See you there').waitFor();
    await row(page, 'Chipo, 1 unread, See you there').waitFor();
    // Chipo's refusal was delivered before Tendai's own message, so it is the last but one. It
    // must stay unread although a newer message of Tendai's stands below it, and sending alone
    // must not mark it as read; two seconds are given for a wrong receipt to arrive.
    const isRead = () => Boolean(chipo.messages.at(-2)?.readAt);
    await page.waitForTimeout(2000);
    expect(isRead()).toBe(false);
    await row(page, 'Chipo, 1 unread').click();
    await page.getByText('Not today, sorry!').filter({ visible: true }).last().waitFor();
    await until('the service hears that it was read', isRead);
    await back();
    await row(page, 'Chipo, See you there').waitFor();
  }));

test('a request is accepted, turned down, or has run out meanwhile', () =>
  onMatches(async ({ page, standin, emit }) => {
    const { world } = standin;
    const introductionOf = (name: string) =>
      world.introductions.find(({ to, person }) => person === 1 && to === idOf(world, name));
    const review = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}, Daily request`) }).click();
    // The number in the label counts the open requests: two at first, one after Yemurai is turned
    // down, and one again once her request is reopened.
    await segment(page, 'Daily, 2').click();

    await review('Yemurai');
    await button(page, 'Not interested').click();
    // Turning down asks for confirmation first, and the service's record is closed only after it.
    await answerAlert(page, "Remove this Daily intro from Yemurai? They won't be notified.", 'Not interested');
    await segment(page, 'Daily, 1').waitFor();
    await until('the service knows', () => introductionOf('Yemurai')?.status === 'closed');

    await review('Fadzai');
    await button(page, 'Interested').click();
    await field(page, 'Message').waitFor();
    await page.getByText('Your Sunday sounds like mine.').filter({ visible: true }).last().waitFor();
    await button(page, 'Back').filter({ visible: true }).last().click();
    await row(page, 'Fadzai').waitFor();

    const again = introductionOf('Yemurai');
    // The same record is reopened under a new id, as a request that the app has not dealt with
    // yet. The variable keeps pointing at it, so it can be closed again later behind the app's
    // back.
    Object.assign(again ?? {}, {
      id: world.nextId(),
      status: 'reached_out',
      matchId: null,
      reachedOutAt: new Date().toISOString(),
    });
    await tab(page, 'Profile').click();
    await tab(page, 'Matches').click();
    await segment(page, 'Daily, 1').click();
    await review('Yemurai');
    Object.assign(again ?? {}, { status: 'closed' });
    // The push makes the list behind the open request notice that it has run out. The request
    // itself stays on the screen, so that accepting it too late can be tried.
    await emit('pushReceived', { identifier: '', data: { type: 'daily' } });
    await page.getByText('No Daily requests').waitFor();
    await button(page, 'Interested').click();
    await answerAlert(page, 'This Daily request is no longer available.');
    await button(page, 'Interested').waitFor({ state: 'detached' });
  }));

test('who was unmatched or blocked is gone from every list, chat and badge, also after a restart', () =>
  onMatches(async ({ page, standin, restart }) => {
    const { world } = standin;
    await button(page, "Rudo's profile").click();
    await button(page, 'Play their song').waitFor();
    await button(page, 'Report').click();
    await page.getByRole('radio', { name: 'Their song' }).click();
    await button(page, 'Submit Report').click();
    await answerAlert(page, 'Thank you for helping keep our community safe.');
    expect(world.reports).toMatchObject([{ from: 1, to: 2, reason: 'Their song' }]);
    await button(page, 'Block').click();
    await answerAlert(page, "Block Rudo? They won't be able to see your profile or contact you.", 'Block');
    await answerAlert(page, 'Rudo has been blocked.');
    // The badge has to follow each loss: three after the block, two after the unmatch, and still
    // two after the restart.
    await tab(page, 'Matches, 3').waitFor();
    await row(page, 'Rudo').waitFor({ state: 'detached' });

    await row(page, 'Chipo').click();
    await page.getByText('Saturday?').filter({ visible: true }).last().waitFor();
    await page.getByRole('button', { name: /Chipo/ }).filter({ visible: true }).last().click();
    await button(page, 'Unmatch').click();
    // The first try gets a 500 and the member is told so. The match is then ended by hand, as if
    // the service had done its work and only the answer had gone wrong. The second try meets a
    // match that has already ended and must still succeed.
    world.faults.push({ path: '/account/matches', times: 1, status: 500 });
    await answerAlert(page, 'Are you sure you want to unmatch with Chipo?', 'Unmatch');
    await answerAlert(page, 'Failed to unmatch. Please try again.');
    // The service has done it all the same.
    Object.assign(matchBetween(world, 1, idOf(world, 'Chipo')) ?? {}, { endedAt: new Date().toISOString() });
    await button(page, 'Unmatch').click();
    await answerAlert(page, 'Are you sure you want to unmatch with Chipo?', 'Unmatch');
    await page.getByRole('tab', { name: 'Matches, 2', selected: true }).waitFor();
    await row(page, 'Chipo').waitFor({ state: 'detached' });

    await restart();
    await tab(page, 'Matches, 2').click();
    await row(page, 'Vimbai').waitFor();
    expect((await rows(page)).filter((text) => /^(Rudo|Chipo)/.test(text))).toEqual([]);
    const kept = await readPhone(page, standin.origin);
    // A message from a chat that remains proves that the stored data can be read at all. Without
    // it, the empty result for the texts of Rudo and Chipo would also come from a reading that
    // found nothing.
    expect(kept).toContain('In the morning?!');
    expect(['wearing a sticker', 'Saturday?'].filter((text) => kept.includes(text))).toEqual([]);
  }));

test('who likes the member is liked back, passed or blocked on their profile', () =>
  onMatches(async ({ page, standin }) => {
    const { world } = standin;
    // The profile is opened directly, with the likes as its source, and the heading shows that it
    // is ready.
    const open = async (name: string) => {
      await openScreen(page, 'MatchProfile', { userId: idOf(world, name), name, source: 'likes' });
      await heading(page, `About ${name}`).waitFor();
    };
    await tab(page, 'Likes, 6').waitFor();
    await open('Danai');
    await button(page, 'Back').last().click();
    // The first visit has loaded the profile. From here on it fails, so the second visit must show
    // the heading and accept a pass without a new answer.
    world.faults.push({ path: `/profiles/${idOf(world, 'Danai')}`, times: 9, status: 500 });
    await open('Danai');
    // The first pass is refused for being too quick and Danai has to stay, since only the second
    // pass may lower the badge from six to five. Blocking Makanaka then makes it four, and liking
    // Zanele three.
    world.faults.push({ path: '/matching/swipe', times: 1, status: 429, body: { detail: 'Too many requests' } });
    await button(page, 'Pass').last().click();
    await answerAlert(page, "You're swiping too quickly.");
    await button(page, 'Pass').last().click();
    await tab(page, 'Likes, 5').waitFor();
    await open('Makanaka');
    await button(page, 'Block').click();
    await answerAlert(page, 'Block Makanaka?', 'Block');
    await answerAlert(page, 'Makanaka has been blocked.');
    await tab(page, 'Likes, 4').waitFor();
    await open('Zanele');
    await button(page, 'Like').last().click();
    await answerAlert(page, 'You and Zanele are ready to chat.', 'Keep browsing');
    await row(page, 'Zanele').waitFor();
    await tab(page, 'Likes, 3').waitFor();

    await tab(page, 'Daily').last().click();
    await answerAlert(page, 'Built for intentional introductions', 'Got it');
    await page.getByText('Ruvarashe').filter({ visible: true }).first().waitFor();
    await openScreen(page, 'MatchProfile', { userId: idOf(world, 'Ruvarashe'), name: 'Ruvarashe' });
    // With the day's introductions failing from now on, no fresh answer can take Ruvarashe off the
    // screen. The app has to remove her itself after the block.
    world.faults.push({ path: '/daily/today', times: 99, status: 500 });
    await button(page, 'Block').click();
    await answerAlert(page, 'Block Ruvarashe?', 'Block');
    await answerAlert(page, 'Ruvarashe has been blocked.');
    await page.getByText('Ruvarashe').waitFor({ state: 'detached' });
  }));
