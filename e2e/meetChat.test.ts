/*
 * Follows the group chat of one hike, and at the end the suggestion of a new meetup. openGroup
 * leads a member into the chat through the Meets tab, write sends through the field, and hikeOf
 * gives the service's own record in which arrived messages are counted. Between these steps
 * answers are held, lost or refused and the app is restarted. What a member wrote has to survive
 * all that, and a message must arrive only once.
 */
import type { Locator, Page } from 'playwright-core';
import { writeToGroup } from '../standin/meetChatRoutes';
import type { Meet } from '../standin/world';
import { answerAlert, field, hear } from './forms';
import { button, openScreen, signIn, tab } from './member';
import { HOLD_MS } from './pace';
import { closeBrowser, holdAnswer, onPhone, type Phone, roomAboveButtons, until } from './phone';

afterAll(closeBrowser);

/**
 * Ids in the service's world: one is expected in the report and writes the sixty messages, the
 * other finds the hike and opens its chat directly.
 */
const RUDO = 2;
const HIKE = 502;

const message = (page: Page, text: string): Locator => page.getByTestId('message').filter({ hasText: text });

async function openGroup(page: Page, who: string): Promise<void> {
  await signIn(page, `${who}@livoza.example`);
  await tab(page, 'Meets').click();
  await button(page, 'View Morning hike to the painted cave').first().click();
  await button(page, 'Group chat').click();
  // A message that was there before shows that the chat has loaded.
  await message(page, 'far too big hat').waitFor();
}

async function write(page: Page, text: string): Promise<void> {
  await field(page, 'Message the group').fill(text);
  await button(page, 'Send').click();
}

function hikeOf({ standin }: Phone): Meet {
  const hike = standin.world.meets.find(({ id }) => id === HIKE);
  if (!hike) throw new Error('There is no hike.');
  return hike;
}

test('two members talk in the group of their event, and one reports a message', () =>
  onPhone('harare', async (phone) => {
    const { page, standin } = phone;
    const { page: rudo } = await phone.another();
    await Promise.all([openGroup(page, 'tendai'), openGroup(rudo, 'rudo')]);
    await page.getByText('Group chat · 6 people').waitFor();
    expect(await roomAboveButtons(field(page, 'Message the group'))).toBeGreaterThan(8);
    await write(rudo, 'Who has a torch?');
    // The button is held down for a while, since a long press and not a tap brings up the report.
    await message(page, 'Who has a torch?').click({ delay: HOLD_MS });
    await answerAlert(page, 'Report Rudo?', 'Report');
    await answerAlert(page, 'Thanks for telling us');
    expect(standin.world.reports).toMatchObject([{ to: RUDO, details: `Event ${HIKE}: "Who has a torch?"` }]);
    await write(page, 'I do');
    await message(rudo, 'I do').waitFor();
  }));

test('a message whose answer is lost is sent once, and a refused one waits for another try', () =>
  onPhone('harare', async (phone) => {
    const { page, restart, standin } = phone;
    await openGroup(page, 'tendai');
    const before = hikeOf(phone).messages.length;
    // This is also the mark that an answer has been caught. It is null until the first POST, which
    // sets it; every later POST, and every request of another kind, passes through untouched.
    let loseAnswer: (() => void) | null = null;
    // The service holds its answer back, so that "Sending…" stays long enough to be seen.
    const letMessageGo = holdAnswer(standin.world, { path: '/events/conversations', method: 'POST' });
    await page.route('**/events/conversations/*/messages', async (route) => {
      if (loseAnswer || route.request().method() !== 'POST') return route.fallback();
      const isLost = new Promise<void>((resolve) => {
        loseAnswer = resolve;
      });
      // The message does reach the service here. Only the answer is withheld, and then dropped as
      // a timeout.
      await route.fetch();
      await isLost;
      return route.abort('timedout');
    });
    await write(page, 'The gate opens at six');
    await message(page, 'Sending…').waitFor();
    letMessageGo();
    // The next look at the chat finds it.
    await message(page, 'Sending…').waitFor({ state: 'detached' });
    // The POST fails only after the chat has shown the message as sent, so the late failure must
    // neither bring it back nor send it twice. The cast is needed because TypeScript does not see
    // the assignment inside the callback.
    (loseAnswer as (() => void) | null)?.();

    const refusal = { status: 422, body: { detail: 'Slow down a little.' } };
    standin.world.faults.push({ path: '/events/conversations', method: 'POST', times: 1, ...refusal });
    await write(page, 'Bring water');
    await hear(page, 'Slow down a little.');
    expect(await message(page, 'Not sent').allTextContents()).toEqual([expect.stringContaining('Bring water')]);
    // This draft is never sent. It has to be in the field again after the restart, next to the
    // refused message.
    await field(page, 'Message the group').fill('Also a hat');
    await restart();
    await tab(page, 'Profile').waitFor();
    await openScreen(page, 'MeetChat', { eventId: HIKE });
    await message(page, 'Not sent').click();
    await message(page, 'Not sent').waitFor({ state: 'detached' });
    // Two more than before: the one about the gate and the one about water. A repeated sending of
    // the first would make it three.
    await until('it arrived', () => hikeOf(phone).messages.length === before + 2);
    expect(await field(page, 'Message the group').inputValue()).toBe('Also a hat');
  }));

test('who comes back to sixty new messages can read every one of them', () =>
  onPhone('harare', async (phone) => {
    const { page, standin } = phone;
    await openGroup(page, 'tendai');
    await button(page, 'Back').last().click();
    await field(page, 'Message the group').waitFor({ state: 'detached' });
    // The messages go straight into the service's world while the chat is closed, each with a
    // clientId of its own.
    for (let count = 1; count <= 60; count += 1) {
      writeToGroup(standin.world, hikeOf(phone), { from: RUDO, clientId: `${count}`, body: `Number ${count}.` });
    }
    await button(page, 'Group chat').click();
    await message(page, 'Number 60.').waitFor();
    // The numbers are gathered at every step of the scroll, because the page need not hold all
    // rows at the same time. The set ignores those seen twice, and the texts are read before each
    // move of the wheel.
    const seen = new Set<number>();
    await until('the first message is reached', async () => {
      const texts = await page.getByTestId('message').allTextContents();
      for (const text of texts) seen.add(Number(/Number (\d+)/.exec(text)?.[1] ?? 0));
      await page.getByTestId('messages').hover();
      // The list stands upside down.
      await page.mouse.wheel(0, -300);
      return texts.some((text) => text.includes('How steep is it really?'));
    });
    // The sixty, and 0 for all others.
    expect(seen.size).toBe(61);
  }));

test('a meetup that the service refused is kept, and sent with another time', () =>
  onPhone('harare', async ({ page, standin, restart }) => {
    await signIn(page, 'tendai@livoza.example');
    await tab(page, 'Meets').click();
    await button(page, 'Suggest a meetup').click();
    await field(page, 'Name').fill('Kites over the dam');
    await field(page, "What you'll do").fill('We build them first, and then see whose flies.');
    await field(page, 'Town or city').fill('Harare');
    // Everything but the meeting place is filled in, and that alone must keep the button disabled.
    expect(await button(page, 'Send to our team').isDisabled()).toBe(true);
    await field(page, 'Where everyone meets').fill('The dam wall');
    await page.getByRole('button', { name: /^Ends, time/ }).click();
    // Home picks the first hour of the list, which puts the end before the start on the same day.
    await page.getByRole('listbox', { name: 'Hour' }).press('Home');
    await button(page, 'Done').click();
    await button(page, 'Send to our team').click();
    await hear(page, 'The end must come after the start.');

    await restart();
    await tab(page, 'Meets').click();
    await button(page, 'Suggest a meetup').click();
    // Nothing is typed again after the restart, so the form must have kept it all. Moving the end
    // one day on makes the times valid and the meetup an overnight one, which needs more people.
    await page.getByRole('button', { name: /^Ends, day/ }).click();
    await page.getByRole('listbox', { name: 'Day' }).press('ArrowDown');
    await button(page, 'Done').click();
    await page.getByText(/^Overnight meetups need room/).waitFor();
    await button(page, 'More people').click();
    await button(page, 'Send to our team').click();
    await answerAlert(page, 'Sent to our team');
    await page.getByRole('tab', { name: 'My events', exact: true }).click();
    await page.getByText('Kites over the dam').waitFor();
    expect(standin.world.meets.at(-1)).toMatchObject({ title: 'Kites over the dam', state: 'waiting', capacity: 7 });
  }));
