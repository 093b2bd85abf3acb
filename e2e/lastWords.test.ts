import type { Locator, Page } from 'playwright-core';
import { addMessage, deliverMessage, messageReply } from '../standin/conversations';
import { cutSockets, tell } from '../standin/live';
import { matchBetween } from '../standin/relations';
import { TestPhone } from '../standin/testPhone';
import type { Match, World } from '../standin/world';
import { field } from './forms';
import { button, signIn, tab } from './member';
import { HOLD_MS } from './pace';
import { closeBrowser, holdAnswer, loseNetwork, onPhone, type Phone, regainNetwork, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 1;
const RUDO = 2;
const VIMBAI = 11;
const ACCOUNT = 'tendai@livoza.example';

/** Only what the phone takes for the time is an hour ahead: its timers run as ever. */
const setClockAhead = (page: Page): Promise<void> => page.clock.setSystemTime(Date.now() + 3_600_000);

/**
 * Whatever address the app asks for, the socket goes to port 1 of the own machine. The app still
 * finds a WebSocket class, but its connection fails.
 */
async function blockLiveConnections(page: Page): Promise<void> {
  // An init script runs before the page's own scripts, and only on loads that come after this
  // call. That is why onMatches runs its preparation before the restart.
  await page.addInitScript(() => {
    globalThis.WebSocket = class extends WebSocket {
      constructor() {
        super('wss://localhost:1');
      }
    };
  });
}

function matchWith(world: World, person: number): Match {
  const match = matchBetween(world, TENDAI, person);
  // Stops the test here with a plain reason, and lets callers use the match without a check for
  // undefined.
  if (!match) throw new Error('The two have not met.');
  return match;
}

interface Journey extends Phone {
  world: World;
  /** With Vimbai, who has written nothing new. */
  match: Match;
}

/** Tendai looks at his matches, on a phone whose clock is wrong, as many are. */
const onMatches = (journey: (phone: Journey) => Promise<void>, prepare?: (page: Page) => Promise<void>) =>
  onPhone('harare', async (phone) => {
    const { page, standin } = phone;
    // The clock and the preparation come before the restart, so the app already starts under them.
    // Signing in and opening the list follow on that fresh start.
    await setClockAhead(page);
    await prepare?.(page);
    await phone.restart();
    await signIn(page, ACCOUNT);
    await openMatches(page);
    await journey({ ...phone, world: standin.world, match: matchWith(standin.world, VIMBAI) });
  });

/**
 * The text goes into a regular expression and must be followed by a comma and a space, so callers
 * escape question marks. 'Rudo, 2 unread' finds the row whatever its last message is.
 */
const row = (page: Page, text: string): Locator => page.getByRole('button', { name: new RegExp(`^${text}, `) });
/**
 * Finds each message that contains the text. Where the same words were written twice, callers have
 * to narrow it down.
 */
const message = (page: Page, text: string): Locator => page.getByTestId('message').filter({ hasText: text });

/** A call about a chat takes a second to reach the service, and its answer another one to come back. */
async function slowDown(page: Page): Promise<void> {
  // A message therefore reaches the service at least a second after it was sent on screen. That
  // gap lets a journey put the other person's message in front of it.
  await page.route('**/messages/**', async (route) => {
    await page.waitForTimeout(1000);
    const response = await route.fetch();
    await page.waitForTimeout(1000);
    await route.fulfill({ response });
  });
}

/** From top to bottom, as the screen shows them. */
async function standInOrder(page: Page, texts: readonly string[]): Promise<void> {
  // Each text must belong to exactly one message, because boundingBox fails when its locator finds
  // several.
  const boxes = await Promise.all(texts.map((text) => message(page, text).boundingBox()));
  const shown = texts.map((text, index) => ({ text, top: boxes[index]?.y ?? Number.NaN }));
  // The texts are sorted by the upper edge of their boxes and must come out in the order in which
  // they were given.
  expect(shown.sort((one, other) => one.top - other.top).map(({ text }) => text)).toEqual(texts);
}

/** The service has the last own message that says so. */
const hasArrived = (page: Page, text: string): Promise<void> =>
  message(page, text)
    .getByLabel(/^(Sent|Delivered|Read)$/)
    .waitFor();

/** Goes there, and waits until the service has told what is new. */
async function seeMatches(page: Page, way: Locator): Promise<void> {
  // The wait is set up before the click, or a quick answer could pass unnoticed.
  const refreshed = page.waitForResponse(/\/matching\/matches/);
  await way.click();
  // The response is there as soon as its headers are, so the body is waited for as well.
  await (await refreshed).finished();
  await row(page, 'Vimbai').waitFor();
}
const openMatches = (page: Page): Promise<void> => seeMatches(page, tab(page, 'Matches'));
/**
 * More than one Back button can be in the page while a chat lies over the list. The last visible
 * one is taken.
 */
const back = (page: Page): Locator => button(page, 'Back').filter({ visible: true }).last();
const goBack = (page: Page): Promise<void> => seeMatches(page, back(page));

async function write(page: Page, text: string): Promise<void> {
  await field(page, 'Message').fill(text);
  await button(page, 'Send').click();
  // This only waits for the message on the screen, not at the service, for which there is
  // hasArrived. The last one is taken because the same words may stand there twice.
  await message(page, text).last().waitFor();
}

/** What a row says for good: once nothing is on its way any more, and after a restart. */
async function staysAt({ page, restart }: Journey, text: string): Promise<void> {
  // Here the text is a plain string, found anywhere in the name, so question marks need no escape
  // as they do in row.
  const said = page.getByRole('button', { name: text });
  await said.waitFor();
  await page.waitForTimeout(1000);
  // After the quiet second the row must still say the same, and only once. A late answer that
  // changed it would be caught here.
  expect(await said.count()).toBe(1);
  await restart();
  await openMatches(page);
  await said.waitFor();
}

test('a reply stays the last word though the question is confirmed after it', () =>
  onMatches(async (phone) => {
    const { page, world, match } = phone;
    let confirm = () => {};
    const isConfirmed = new Promise<void>((resolve) => {
      // The promise runs this function at once, so confirm is the real one long before it is
      // called below.
      confirm = resolve;
    });
    await page.route(`**/messages/${match.id}`, async (route) => {
      if (route.request().method() !== 'POST') return route.fallback();
      // The question does reach the service, and only its answer is held until confirm. Other
      // calls to this address pass through.
      const response = await route.fetch();
      await isConfirmed;
      await route.fulfill({ response });
    });
    await row(page, 'Vimbai').click();
    await write(page, 'Shall we say 6?');
    // The reply may only follow once the service has the question, or the two would stand there in
    // the wrong order.
    await until('the question arrives', () => match.messages.at(-1)?.body === 'Shall we say 6?');
    deliverMessage(world, match, { from: VIMBAI, body: 'No, 7 is better' });
    await message(page, 'No, 7 is better').waitFor();
    await goBack(page);
    // Listens before confirm lets the answer go, so that it can't be missed.
    const answered = page.waitForResponse((response) => response.request().method() === 'POST');
    confirm();
    await (await answered).finished();
    await staysAt(phone, 'Vimbai, No, 7 is better');
  }));

test('a deleted last message stays away though the list is refreshed before the service hears of it', () =>
  onMatches(async (phone) => {
    const { page, world, match } = phone;
    await row(page, 'Vimbai').click();
    await write(page, 'Wrong chat');
    await hasArrived(page, 'Wrong chat');
    // The hold has to be there before Delete is pressed, so that the list is refreshed while the
    // service still has the message.
    const letGo = holdAnswer(world, { method: 'DELETE', path: `/messages/${match.id}` });
    await message(page, 'Wrong chat').click({ delay: HOLD_MS });
    await button(page, 'Delete').click();
    await button(page, 'Delete').click();
    await message(page, 'Wrong chat').waitFor({ state: 'detached' });
    await goBack(page);
    // The refreshed list has come in by now, and the row must already show the message before the
    // deleted one.
    await row(page, 'Vimbai, In the morning\\?!').waitFor();
    letGo();
    // A deleted message stays in the service's list and is only hidden for this member, so it is
    // still the last one here.
    await until('the service hears of it', () => match.messages.at(-1)?.hiddenFor.includes(TENDAI) ?? false);
    await staysAt(phone, 'Vimbai, In the morning?!');
  }));

test('a message that comes just as the list opens is counted once', () =>
  onMatches(async (phone) => {
    const { page, world, match } = phone;
    await tab(page, 'Profile').click();
    // The service has the message before the list is asked for, and the live event is told
    // separately below. The phone thus gets the same message by two ways.
    const news = addMessage(world, match, { from: VIMBAI, body: 'Are you up?' });
    await openMatches(page);
    await row(page, 'Vimbai, 1 unread, Are you up\\?').waitFor();
    // Turns the service's message into the shape of a live event: id becomes message_id and
    // sender_id becomes from. The id stays the same, so both can be known as one message.
    const { id, sender_id: from, ...content } = messageReply(news, VIMBAI);
    tell(world, TENDAI, { type: 'message', ...content, match_id: match.id, message_id: id, from });
    // Still 1 unread. Counting the event on top of the list would give 2.
    await staysAt(phone, 'Vimbai, 1 unread, Are you up?');
  }));

test('a message that was refused and written anew ends the conversation as sent, and hides no reply', () =>
  onMatches(async (phone) => {
    const { page, world, match } = phone;
    // Refuses the first attempt only, so the same words go through when they are written a second
    // time.
    world.faults.push({ method: 'POST', path: `/messages/${match.id}`, times: 1, status: 422 });
    await row(page, 'Vimbai').click();
    await write(page, 'Shall we say 6?');
    await button(page, 'Not sent. Retry message').waitFor();
    await write(page, 'Shall we say 6?');
    await hasArrived(page, 'Shall we say 6?');
    await goBack(page);
    await staysAt(phone, 'Vimbai, Shall we say 6?');
    // The later reply must take over the row. A refused message that still counted as the newest
    // would hide it.
    deliverMessage(world, match, { from: VIMBAI, body: 'Perfect' });
    await staysAt(phone, 'Vimbai, 1 unread, Perfect');
  }));

test('the service hears what was read where no live connection can be had', () =>
  onMatches(async ({ page, world }) => {
    const { id, messages } = matchWith(world, RUDO);
    world.faults.push({ method: 'GET', path: `/messages/${id}`, times: 1, delayMs: 1000 });
    await row(page, 'Rudo, 2 unread').click();
    // Long enough for the chat's delayed first answer to come in while the chat is open.
    await page.waitForTimeout(5000);
    await goBack(page);
    // Looks at the service and not at the screen: each message that isn't his own must have a time
    // of reading.
    await until('the service hears of it', () =>
      messages.every(({ from, readAt }) => from === TENDAI || readAt !== null),
    );
  }, blockLiveConnections));

test('what was read without a network, and the rest on another phone, is missing from no number', () =>
  onMatches(async ({ page, standin, world }) => {
    const match = matchWith(world, RUDO);
    // Takes away the page's network and also closes the member's sockets at the service, so no
    // live event slips through.
    const loseAll = async () => {
      await loseNetwork(page);
      cutSockets(world, TENDAI);
    };
    await tab(page, 'Matches, 5').waitFor();
    await loseAll();
    await row(page, 'Rudo, 2 unread').click();
    await message(page, 'wearing a sticker').waitFor();
    // Not goBack, which waits for an answer of the service that can't come now.
    await back(page).click();
    // The two messages from Rudo are read, so 5 becomes 3 without the service. Her new message
    // later makes it 4, and reading that on the other phone makes it 3 again.
    await tab(page, 'Matches, 3').waitFor();
    deliverMessage(world, match, { from: RUDO, body: 'Are you there?' });
    await regainNetwork(page);
    await row(page, 'Rudo, 1 unread, Are you there\\?').waitFor();
    await tab(page, 'Matches, 4').waitFor();
    await loseAll();
    // The same account on a second phone reads the message while this one is cut off, so this
    // phone can only learn of it on its return.
    const other = await new TestPhone(standin).signIn(ACCOUNT);
    await other.ask('PATCH', `/messages/${match.id}/read`);
    await regainNetwork(page);
    await row(page, 'Rudo, Are you there\\?').waitFor();
    await tab(page, 'Matches, 3').waitFor();
  }));

test('what two write at once over a slow network stands as the service has it', () =>
  onMatches(async (phone) => {
    const { page, world, match } = phone;
    await slowDown(page);
    await row(page, 'Vimbai').click();
    await write(page, 'Shall we say 6?');
    // The first question is still in its second of delay, so this message gets to the service
    // before it.
    deliverMessage(world, match, { from: VIMBAI, body: 'Where are you?' });
    await write(page, 'Or rather 7?');
    await message(page, 'Where are you?').waitFor();
    await hasArrived(page, 'Or rather 7?');
    // The order is taken from the service first and the screen is held against it. The fixed list
    // below then makes sure that the messages really crossed.
    const bodies = match.messages.slice(-3).map(({ body }) => body);
    await standInOrder(page, bodies);
    expect(bodies).toEqual(['Where are you?', 'Shall we say 6?', 'Or rather 7?']);
    // Waits for handlers that are still running, so that no slowed call reaches into the rest of
    // the journey.
    await page.unrouteAll({ behavior: 'wait' });
    await goBack(page);
    await staysAt(phone, 'Vimbai, Or rather 7?');
  }));
