import type { Page } from 'playwright-core';
import { answerAlert, heading } from './forms';
import { button, signIn, tab } from './member';
import { closeBrowser, holdAnswer, loseNetwork, onPhone, type Phone, regainNetwork, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

const onMeets = (journey: (phone: Phone) => Promise<void>) =>
  onPhone('harare', async (phone) => {
    await signIn(phone.page, TENDAI);
    await tab(phone.page, 'Meets').click();
    await card(phone.page, 'Jazz under the jacarandas').waitFor();
    await journey(phone);
  });

const card = (page: Page, title: string) => button(page, `View ${title}`);
const segment = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });

test('events show by city, at once and without a network; a tap on the notice brings the news', () =>
  onMeets(async ({ page, standin, restart }) => {
    await page.getByRole('radio', { name: 'Bulawayo' }).click();
    await card(page, 'Jazz under the jacarandas').waitFor({ state: 'detached' });
    await card(page, 'Gallery night with the painters').getByText('USD 7.50').waitFor();
    await segment(page, 'Upcoming').click();
    await card(page, 'Jazz under the jacarandas').waitFor();
    await segment(page, 'My events').click();
    await card(page, 'Salsa at the market hall').getByText('Past event').waitFor();

    await loseNetwork(page);
    await restart();
    await tab(page, 'Meets').click();
    await card(page, 'Morning hike to the painted cave').getByText('Going').waitFor();
    const notice = page.getByText('Showing saved events. Tap to retry.');
    await notice.waitFor();
    const jazz = standin.world.meets.find(({ title }) => title === 'Jazz under the jacarandas');
    Object.assign(jazz ?? {}, { capacity: 6 });
    await regainNetwork(page);
    await notice.click();
    await notice.waitFor({ state: 'detached' });
    await card(page, 'Jazz under the jacarandas').getByText('Waitlist').waitFor();
  }));

test('the host of a meetup calls it off before it is looked at, and is back with it when that fails', () =>
  onMeets(async ({ page, standin }) => {
    const { world } = standin;
    const title = 'Sketching walk over the Kopje';
    const cancel = button(page, `Cancel ${title}`);
    await segment(page, 'My events').click();
    await page.getByText('First meetups need a public place.').waitFor();
    await cancel.click();
    await answerAlert(page, 'Cancel your meetup?', 'Keep it');

    const fail = holdAnswer(world, { path: '/events/meetups', method: 'POST', status: 500 });
    await cancel.click();
    await answerAlert(page, "Our team won't look at it.", 'Cancel meetup');
    await cancel.waitFor({ state: 'detached' });
    fail();
    await answerAlert(page, 'Could not cancel the meetup. Try again.');
    await cancel.click();
    await answerAlert(page, 'Cancel your meetup?', 'Cancel meetup');
    await until('the service knows', () => world.meets.find((meet) => meet.title === title)?.state === 'cancelled');
    await cancel.waitFor({ state: 'detached' });
  }));

test('who is not verified is told so before writing a suggestion; an empty calendar and a failed one say what they are', () =>
  onPhone('harare', async ({ page, standin }) => {
    const { world } = standin;
    const tendai = world.members.find(({ email }) => email === TENDAI);
    Object.assign(tendai ?? {}, { verification: 'none' });
    world.meets = [];
    await signIn(page, TENDAI);
    world.faults.push({ path: '/events', times: 3, status: 500, body: { detail: 'Our calendar is resting.' } });
    await tab(page, 'Meets').click();
    await heading(page, 'Events are unavailable').waitFor();
    await page.getByText('Our calendar is resting.').waitFor();
    await button(page, 'Try again').click();
    await heading(page, 'New events are coming').waitFor();
    await segment(page, 'My events').click();
    await button(page, 'See upcoming events').click();
    await heading(page, 'New events are coming').waitFor();
    await button(page, 'Suggest a meetup').click();
    await answerAlert(page, 'Get verified to host', 'Get verified');
    await page.getByText('How it works').waitFor();
  }));
