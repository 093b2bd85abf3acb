import type { Page, Route } from 'playwright-core';
import { arrangeDate } from '../standin/dateRoutes';
import { timeAhead } from '../standin/dateTimes';
import { matchBetween } from '../standin/relations';
import type { DatesDesk } from '../standin/world';
import { answerAlert, field, heading } from './forms';
import { button, openScreen, signIn, tab } from './member';
import { closeBrowser, loseNetwork, onPhone, type Phone, regainNetwork, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 1;
const RUDO = 2;
const CHIPO = 4;

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).first().click();

const deskOf = ({ standin }: Phone): DatesDesk => {
  const { dates } = standin.world;
  if (!dates) throw new Error('This world has no dates.');
  return dates;
};

const loseAnswer = async (route: Route) => {
  await route.fetch();
  await route.abort();
};

/** Tendai and Rudo's service without the dates that they have already. */
const withoutDates = (journey: (phone: Phone, desk: DatesDesk) => Promise<void>, options?: { asks: boolean }) =>
  onPhone(
    'dates',
    async (phone) => {
      const desk = deskOf(phone);
      desk.dates = [];
      await journey(phone, desk);
    },
    options,
  );

test('one of the people who are free is picked, and the date lies in the Meets tab', () =>
  withoutDates(async (phone, desk) => {
    const { page, standin } = phone;
    const ask = { id: 901, member: TENDAI, at: timeAhead(2, 16), city: 'Harare', isOpen: true };
    desk.asks.push({ ...ask, people: [RUDO, CHIPO] });
    await signIn(page, 'tendai@livoza.example');
    await tab(page, 'Meets').click();
    await button(page, 'Pick Rudo').waitFor();
    await heading(page, 'Chipo, 30').scrollIntoViewIfNeeded();
    standin.world.faults.push({ path: '/dates/asks', method: 'POST', times: 1, status: 500 });
    await press(page, 'Pick Chipo');
    await answerAlert(page, "That didn't save. Try again.");
    await press(page, 'Pick Chipo');
    await press(page, 'Have a look');
    await press(page, 'Back');
    await button(page, 'Pick Chipo').waitFor({ state: 'detached' });
    await page.getByRole('button', { name: /^Chipo, .* Answer by/ }).waitFor();
  }));

test('a pick whose answer was lost is not asked for again; the date lies in the Meets tab', () =>
  withoutDates(async ({ page, emit }, desk) => {
    desk.asks.push({ id: 901, member: TENDAI, at: timeAhead(2, 16), city: 'Harare', isOpen: true, people: [RUDO] });
    await signIn(page, 'tendai@livoza.example');
    await emit('pushOpened', { identifier: 'ask', data: { type: 'date_slot_ask', ask_id: 901 } });
    await button(page, 'Pick Rudo').waitFor();
    await page.route('**/dates/asks/901', loseAnswer, { times: 1 });
    await press(page, 'Pick Rudo');
    await answerAlert(page, 'Cannot reach the server');
    await heading(page, 'This question is closed.').waitFor();
    await press(page, 'Done');
    await tab(page, 'Meets').click();
    await page.getByRole('button', { name: /^Rudo, .* Answer by/ }).waitFor();
  }));

test('two who are free at the same time find each other', () =>
  withoutDates(async (tendai, desk) => {
    const { page, standin, emit } = tendai;
    const [member] = standin.world.members;
    await signIn(page, 'tendai@livoza.example');
    Object.assign(member ?? {}, { verification: 'none' });
    const data = { type: 'date_slot_free', slot_at: timeAhead(2, 16), city: 'harare' };
    await emit('pushOpened', { identifier: 'free', data });
    await page.getByText("Harare. Pick a time and we'll find you one person.").waitFor();
    await press(page, /4:00 pm$/);
    await answerAlert(page, 'Verify your profile first.', 'Not now');
    Object.assign(member ?? {}, { verification: 'approved' });
    await press(page, /4:00 pm$/);
    await tab(page, 'Meets').click();
    await press(page, 'Take this time off');
    await answerAlert(page, 'Take this time off?', 'Take it off');
    await press(page, 'Find a date');
    await page.locator('[aria-selected=true]', { hasText: 'Harare' }).waitFor();
    await press(page, 'Harare');
    await press(page, /6:00 pm$/);
    await page.getByText(/^We're looking/).waitFor();
    expect(desk.freeTimes.map(({ member: owner }) => owner)).toEqual([TENDAI]);

    const rudo = await tendai.another();
    await signIn(rudo.page, 'rudo@livoza.example');
    await tab(rudo.page, 'Meets').click();
    await press(rudo.page, 'Find a date');
    await press(rudo.page, 'Harare');
    await press(rudo.page, /6:00 pm$/);
    await until('they have a date', () => desk.dates.length === 1);
    await tab(page, 'Likes').click();
    await tab(page, 'Meets').click();
    await page.getByRole('button', { name: /^Rudo, .* Answer by/ }).waitFor();
  }));

test('a match is asked on a date at a place in the member’s own words', () =>
  withoutDates(async ({ page, standin }, desk) => {
    await signIn(page, 'tendai@livoza.example');
    await openScreen(page, 'Chat', {
      matchId: matchBetween(standin.world, TENDAI, RUDO)?.id,
      userId: RUDO,
      name: 'Rudo',
    });
    await press(page, 'Ask on a date');
    await press(page, /6:00 pm$/);
    await press(page, 'Blue Door Coffee');
    await page.getByRole('radio', { name: 'Bulawayo' }).click();
    await button(page, 'Next').and(page.locator(':disabled, [aria-disabled=true]')).waitFor();
    await field(page, 'Place').fill('Rose garden ');
    await press(page, 'Next');
    await page.getByText('Rose garden', { exact: true }).waitFor();
    await press(page, 'Ask Rudo');
    await heading(page, 'You asked Rudo').waitFor();
    expect(desk.dates.map(({ city, place }) => [city, place?.name])).toEqual([['Bulawayo', 'Rose garden']]);
    await press(page, 'Back');
    await field(page, 'Message').waitFor();
  }));

test('whoever opens the app is asked about their date, never above the lock', () =>
  withoutDates(async ({ page, standin, steer, restart, emit }, desk) => {
    const question = heading(page, 'Are you free?');
    const lock = page.getByText('Livoza is locked');
    const unlock = async () => {
      await page.evaluate('phone.steering.biometrics.unlocks = true');
      await button(page, 'Unlock').click();
    };
    await signIn(page, 'tendai@livoza.example');
    await page.evaluate(() => localStorage.setItem('livoza_biometric_lock_enabled', '1'));
    arrangeDate(standin.world, [TENDAI, RUDO]);
    await page.clock.install();
    await steer({ biometrics: { unlocks: false } });
    await restart();
    await lock.waitFor();
    await page.clock.runFor(3000);
    expect(await question.count()).toBe(0);
    await unlock();
    await question.waitFor();
    await page.setViewportSize({ width: 320, height: 568 });
    const answer = await button(page, 'Not this time').boundingBox();
    expect((answer?.y ?? 568) + (answer?.height ?? 0)).toBeLessThanOrEqual(568);

    await page.evaluate('phone.steering.biometrics.unlocks = false');
    await emit('appState', 'background');
    await page.clock.fastForward('05:01');
    await emit('appState', 'active');
    await lock.waitFor();
    await question.waitFor({ state: 'detached' });
    await page.clock.runFor(3000);
    await question.waitFor({ state: 'detached' });
    await unlock();
    await page.route('**/dates/*/answer', loseAnswer, { times: 1 });
    await press(page, 'Not this time');
    await answerAlert(page, 'Cannot reach the server');
    await press(page, 'Not this time');
    await answerAlert(page, 'This date has moved on.');
    await question.waitFor({ state: 'detached' });
    expect(desk.dates.map(({ off }) => off?.reason)).toEqual(['declined']);
  }));

test('a “no” that arrives late leaves the question about another date on the screen', () =>
  withoutDates(async ({ page, standin, restart, emit }) => {
    await signIn(page, 'tendai@livoza.example');
    arrangeDate(standin.world, [TENDAI, RUDO]);
    await restart();
    let deliver = () => {};
    const held = new Promise<void>((resolve) => {
      deliver = resolve;
    });
    await page.route('**/dates/*/answer', async (route) => {
      const response = await route.fetch();
      arrangeDate(standin.world, [TENDAI, CHIPO]);
      await emit('appState', 'background');
      await emit('appState', 'active');
      await held;
      await route.fulfill({ response });
    });
    await press(page, 'Not this time');
    await heading(page, 'Are you free?').waitFor();
    await page.getByText('Chipo, 30').last().waitFor();
    const delivered = page.waitForEvent('requestfinished', (request) => request.url().endsWith('/answer'));
    deliver();
    await delivered;
    await press(page, 'Say yes');
    await heading(page, 'Chipo, 30').waitFor();
  }));

test('Meets knows without a network of a “no” that was given as the app opened', () =>
  withoutDates(async ({ page, standin, restart }) => {
    await signIn(page, 'tendai@livoza.example');
    arrangeDate(standin.world, [TENDAI, RUDO]);
    await restart();
    await press(page, 'Not this time');
    await heading(page, 'Are you free?').waitFor({ state: 'detached' });
    await loseNetwork(page);
    await tab(page, 'Meets').click();
    await page.getByText('Not this one').waitFor();
  }));

test('a date that was called off since the phone heard of it is not celebrated, nor one without a network', () =>
  withoutDates(async ({ page, standin }, desk) => {
    await signIn(page, 'tendai@livoza.example');
    arrangeDate(standin.world, [TENDAI, RUDO]);
    await tab(page, 'Meets').click();
    await page.getByRole('button', { name: /^Rudo, .* Answer by/ }).waitFor();
    await loseNetwork(page);
    await press(page, /^Rudo, .* Answer by/);
    await button(page, 'No').waitFor();
    for (const date of desk.dates) Object.assign(date, { phase: 'off', off: { reason: 'declined', by: RUDO } });
    await page.waitForTimeout(1000);
    await regainNetwork(page);
    await page.getByText('Not this one.').waitFor();
    expect(await page.getByText('WE FOUND YOU A DATE').count()).toBe(0);
  }));

test('an invitation on a quiet tab leads to the times', () =>
  withoutDates(
    async ({ page, standin, restart }, desk) => {
      const [member] = standin.world.members;
      // Otherwise the invitation to add a song comes first.
      if (member) member.songs.blockedMessage = 'You can add a song again in March.';
      desk.invites = true;
      await page.clock.install();
      await restart();
      await signIn(page, 'tendai@livoza.example');
      await page.clock.runFor(8000);
      await tab(page, 'Matches').click();
      await page.clock.runFor(3500);
      await heading(page, 'Go on a date this week').waitFor();
      await press(page, 'Pick a time');
      await heading(page, 'When are you free?').waitFor();
      expect(desk.invites).toBe(false);
    },
    { asks: true },
  ));
