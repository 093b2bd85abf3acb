import type { Page } from 'playwright-core';
import { matchBetween } from '../standin/relations';
import { TestPhone } from '../standin/testPhone';
import type { World } from '../standin/world';
import { bodiesSentTo, field, heading, submit } from './forms';
import { readPhone } from './lab';
import { button, logOut, signIn, tab } from './member';
import { closeBrowser, holdAnswer, onPhone, roomAboveButtons, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';
/**
 * Serves both to find the cards and to tell them from other buttons. shownNames cuts the same
 * words off again to get the bare name.
 */
const CARD = /^Open .*'s profile$/;

/**
 * Gives 0 when nobody has the name, so that callers get a number in any case.
 */
const idOf = (world: World, name: string): number =>
  world.members.find(({ profile }) => profile.name === name)?.id ?? 0;

/** The names on the cards, as the eye reads them. */
const shownNames = async (page: Page): Promise<string[]> =>
  (
    await page
      .getByRole('button', { name: CARD })
      .filter({ visible: true })
      .evaluateAll((cards) => cards.map((card) => card.getAttribute('aria-label') ?? ''))
  ).map((label) => label.replace(/^Open |'s profile$/g, ''));

const alert = (page: Page, title: string) => page.getByRole('alertdialog', { name: title });

/**
 * Returns the names so that a test can compare later states with the first one. It waits for the
 * first card before it reads them.
 */
async function openLikes(page: Page): Promise<string[]> {
  await signIn(page, TENDAI);
  await tab(page, 'Likes').click();
  await page.getByRole('button', { name: CARD }).first().waitFor();
  return shownNames(page);
}

test('a like is answered at once, and the card is back in its place when the service refuses', () =>
  onPhone('harare', async ({ page, standin }) => {
    const { world } = standin;
    const { faults } = world;
    const swiped = bodiesSentTo(page, '/matching/swipe');
    expect(await openLikes(page)).toEqual(['Zanele', 'Blessing', 'Shamiso', 'Makanaka', 'Danai', 'Sibongile']);

    const path = '/matching/swipe';
    // Checks one refusal from press to return. The answer is held, so the drop from six cards to
    // five must happen without it. Once it is let go, the message appears and the list must be
    // whole again in its old order, with Blessing second or Makanaka fourth.
    const refuse = async (fault: object, press: string, told: string) => {
      const answer = holdAnswer(world, { path, ...fault });
      await button(page, press).click();
      expect(await shownNames(page)).toHaveLength(5);
      answer();
      await alert(page, told).waitFor();
      expect(await shownNames(page)).toEqual(['Zanele', 'Blessing', 'Shamiso', 'Makanaka', 'Danai', 'Sibongile']);
      await button(page, 'OK').click();
      // Empties the very array that the service looks at. A new array would leave the old faults
      // in force, and the one without an end would spoil what follows.
      faults.length = 0;
    };
    await refuse({ status: 429, body: { detail: 'Too many requests' } }, 'Like back Blessing', 'Slow down');
    // Without an end, so that a repeated call is cut off as well and can't quietly succeed.
    await refuse({ cut: true, times: Number.POSITIVE_INFINITY }, 'Pass on Makanaka', 'Error');

    // Answered on another phone: nothing to say, and nothing to bring back.
    const tendai = await new TestPhone(standin).signIn(TENDAI);
    // The first phone still shows Danai's card and knows nothing of this pass, so its own like
    // below comes too late.
    await tendai.ask('POST', path, { target_id: idOf(world, 'Danai'), action: 'pass' });
    await button(page, 'Like back Danai').click();
    await button(page, 'Pass on Blessing').click();
    // Otherwise it may be this one's answer that is held.
    const blessing = idOf(world, 'Blessing');
    await until('the service knows', () => world.swipes.some(({ from, to }) => from === 1 && to === blessing));

    // The answer comes after a look at another tab.
    const letLikeGo = holdAnswer(world, { path });
    await button(page, 'Like back Makanaka').click();
    // Going away and back gives the list a chance to be read anew while the service hasn't heard
    // of the like. The card must not return through that.
    await tab(page, 'For You').click();
    await tab(page, 'Likes').click();
    letLikeGo();
    await until('Makanaka is a match', () => Boolean(matchBetween(world, 1, idOf(world, 'Makanaka'))));

    // Two quick presses may lead to one dialog and one request only, which the next lines check.
    await button(page, 'Like back Zanele').dblclick();
    await alert(page, "You're connected").getByText('You and Zanele are ready to chat.').waitFor();
    expect(await page.getByRole('alertdialog').count()).toBe(1);
    // Only what this page sent is collected here. Calls of the other phone don't count.
    expect(swiped.filter(({ target_id }) => target_id === idOf(world, 'Zanele'))).toHaveLength(1);
    // Of the six, Danai, Blessing, Makanaka and Zanele are answered, so two remain in their old
    // order.
    expect(await shownNames(page)).toEqual(['Shamiso', 'Sibongile']);
    await button(page, 'Send a message').click();
    await field(page, 'Message').waitFor();
  }));

test('an opening message outlives a closed sheet, a closed app and a lost answer, and arrives once', () =>
  onPhone('harare', async ({ page, standin, restart, another }) => {
    const { world } = standin;
    const sent = bodiesSentTo(page, '/matching/gold-reach-outs');
    const message = 'Which bridge shall we meet on?';
    // Used before and after the restart, since the app comes back without the sheet.
    const openComposer = async () => {
      await page.getByRole('tab', { name: 'You Liked' }).click();
      await button(page, 'Reach out to Munashe').click();
    };
    await openLikes(page);
    await openComposer();
    await field(page, 'Message to Munashe').fill(message);
    await button(page, 'Close message').click();
    await restart();
    await tab(page, 'Likes').click();
    await openComposer();
    // The draft was neither sent nor typed again, so it can only come from what the phone has
    // kept.
    expect(await field(page, 'Message to Munashe').inputValue()).toBe(message);

    // The service has the message, but its answer gets lost.
    await page.route('**/matching/gold-reach-outs', async (route) => {
      // Fetching first lets the service store the message, and aborting then makes the page see a
      // failed call. Aborting alone would only test a message that never left.
      await route.fetch();
      await route.abort();
    });
    await button(page, 'Send message').click();
    await alert(page, 'Reach out').waitFor();
    // The second attempt needs a free way, or its answer would be lost too.
    await page.unroute('**/matching/gold-reach-outs');
    await button(page, 'OK').click();
    await button(page, 'Send message').click();
    await page.getByText('Waiting for Munashe to reply').waitFor();
    // Both attempts must carry the same client_id. That is how the service can tell a repeat from
    // a second message.
    expect(new Set(sent.map(({ client_id }) => client_id)).size).toBe(1);
    const reachOuts = world.reachOuts.filter(({ to }) => to === idOf(world, 'Munashe'));
    // One message at the service, though it was sent twice.
    expect(reachOuts.map((one) => one.message)).toEqual([message]);

    const { page: munashe } = await another();
    await signIn(munashe, 'munashe@livoza.example');
    await tab(munashe, 'Likes').click();
    await button(munashe, "Open Tendai's profile").click();
    await munashe.getByText(message).waitFor();
    await field(munashe, 'Reply').fill('The old one.');
    await button(munashe, 'Send reply').click();
    await field(munashe, 'Message').waitFor();
    // Nothing is pressed on this page after the reply. The chat must open by itself, which gets
    // more time than usual.
    await field(page, 'Message').waitFor({ timeout: 20_000 });
    await page.getByText(message).waitFor();
  }));

test('a received message is answered with words, declined, or ends with a block', () =>
  onPhone('harare', async ({ page, standin }) => {
    const { world } = standin;
    // The messages are sent before Tendai signs in, so they are already there when his list first
    // loads.
    for (const name of ['zanele', 'danai']) {
      const phone = await new TestPhone(standin).signIn(`${name}@livoza.example`);
      await phone.ask('POST', '/matching/gold-reach-outs', { target_id: 1, message: `${name} says hello` });
    }
    await openLikes(page);
    await button(page, 'Pass on Zanele').click();
    // Passing on somebody who has written must decline the message too, not just remove the card.
    await until('Zanele is declined', () => world.reachOuts.some(({ status }) => status === 'declined'));

    await button(page, 'Like back Danai').click();
    // Liking back somebody who has written shows her message. The report and the block start from
    // there.
    await page.getByText('danai says hello').waitFor();
    await button(page, 'Report').click();
    await page.getByRole('radio', { name: 'Feeling unsafe on a date' }).click();
    await submit(page, { 'Describe what happened': 'He knows where I live.' }, 'Submit Report');
    await page.getByText('If you are in immediate danger').waitFor();
    // The list must match in length as well, so this also proves that only one report was made.
    expect(world.reports).toMatchObject([{ to: idOf(world, 'Danai'), reason: 'safety' }]);
    await button(page, 'Go Back').click();
    await button(page, 'Block').click();
    // The dialog's button has the same name as the one that opened it, so the search stays inside
    // the dialog.
    await alert(page, 'Block Danai?').getByRole('button', { name: 'Block' }).click();
    await button(page, 'Like back Shamiso').waitFor();
    // Zanele was declined and Danai is blocked, so four of the six are left. The list is polled
    // because it may change a moment after the first card is there.
    await until('Danai is gone', async () => (await shownNames(page)).join() === 'Blessing,Shamiso,Makanaka,Sibongile');

    await button(page, 'Like back Shamiso').click();
    await field(page, 'Reply').waitFor();
    expect(await roomAboveButtons(field(page, 'Reply'))).toBeGreaterThan(8);
    // The spaces around the words must not reach the other person. The last check expects the
    // message without them.
    await field(page, 'Reply').fill('  A band it is.  ');
    // Fails once, for the attempt with Enter. The button then sends without the text being filled
    // in again, so the field must have kept it.
    world.faults.push({ path: '/matching/gold-reach-outs', method: 'POST', times: 1, status: 503 });
    await field(page, 'Reply').press('Enter');
    await alert(page, 'Reply').waitFor();
    await button(page, 'OK').click();
    await button(page, 'Send reply').click();
    await field(page, 'Message').waitFor();
    const match = matchBetween(world, 1, idOf(world, 'Shamiso'));
    // Without a match the left side is undefined and the comparison fails, so this proves the
    // match as well as the message.
    expect(match?.messages.map(({ body }) => body).slice(-1)).toEqual(['A band it is.']);
  }));

test('without a network the saved likes are there; who signs out during a refresh leaves none behind', () =>
  onPhone('harare', async ({ page, standin, restart }) => {
    const { faults } = standin.world;
    // Kept as the measure for what the phone shows without a network and for what its stores hold.
    const shown = await openLikes(page);
    const always = { times: Number.POSITIVE_INFINITY };
    faults.push({ path: '/matching', ...always, cut: true });
    await restart();
    await tab(page, 'Likes').click();
    await page.getByRole('button', { name: CARD }).first().waitFor();
    // The calls are cut off, so these names come from the phone's own stores.
    expect(await shownNames(page)).toEqual(shown);
    await page.getByRole('tab', { name: 'You Liked' }).click();
    // This list wasn't opened before the restart, so there is nothing saved to show and the error
    // has to appear.
    await page.getByText("Couldn't load your likes").waitFor();
    faults.length = 0;
    await button(page, 'Try again').click();
    await button(page, 'Reach out to Munashe').waitFor();

    // Looks for the names in quotes, as stored strings have them, so that a name inside a longer
    // text doesn't count.
    const namesIn = (kept: string) => shown.filter((name) => kept.includes(`"${name}"`));
    // Shows that the names can be found at all. Without this the empty result at the end would
    // prove nothing.
    expect(namesIn(await readPhone(page, standin.origin))).toEqual(shown);
    // Reading the stores has left the app, so it is opened again.
    await page.goto(`${standin.origin}/phone`);
    faults.push({ path: '/matching/liked-you', ...always, delayMs: 4_000 });
    await tab(page, 'Likes').click();
    // Started here but awaited only near the end. Its five seconds outlast the four of the delayed
    // answer, while the member signs out in between.
    const lateAnswer = page.waitForTimeout(5_000);
    await logOut(page);
    await button(page, 'Sign in').waitFor();
    faults.length = 0;
    await signIn(page, 'farai_m');
    await tab(page, 'Likes').click();
    await page.getByText('No likes yet').waitFor();
    // The late answer has had its time by now. If it were still saved after the sign-out, the next
    // line would find its names.
    await lateAnswer;
    expect(namesIn(await readPhone(page, standin.origin))).toEqual([]);
  }));

test('whoever was active when the member left the app is not so three days later', () =>
  onPhone('harare', async ({ page, emit }) => {
    await page.clock.install();
    await openLikes(page);
    const active = page.getByText('Active now').filter({ visible: true });
    await active.first().waitFor();
    await emit('appState', 'background');
    // Moves the date by 3 × 86,400,000 ms, which is three days, while the app is in the
    // background. No timer is run ahead, so the app has to notice on its return.
    await page.clock.setSystemTime(Date.now() + 3 * 86_400_000);
    await emit('appState', 'active');
    await until('nobody is', async () => (await active.count()) === 0);
    await page.getByText('Active this week').filter({ visible: true }).first().waitFor();
  }));

test('the tip to get verified is gone once the member has done so', () =>
  onPhone('harare', async ({ page, standin: { world } }) => {
    const tendai = world.members.find(({ email }) => email === TENDAI);
    // Nobody has liked him now, which brings up the empty list with the tip. It must happen before
    // the sign-in, as must the change below.
    world.swipes = world.swipes.filter(({ to }) => to !== tendai?.id);
    Object.assign(tendai ?? {}, { verification: 'none' });
    await signIn(page, TENDAI);
    await tab(page, 'Likes').click();
    // The dot stands for any single character, so a space that doesn't break is found too.
    await page.getByRole('link', { name: /Get.verified/ }).click();
    await button(page, 'I agree to face verification').click();
    await button(page, 'Take selfie').click();
    await heading(page, "You're Verified").waitFor();
    await button(page, 'Done').click();
    await heading(page, 'No likes yet').waitFor();
    // Waits until the link is out of the page, since the empty list may appear before the tip
    // goes.
    await page.getByRole('link', { name: /Get.verified/ }).waitFor({ state: 'detached' });
  }));
