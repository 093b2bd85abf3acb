/*
 * Walks through the screen of a single event: joining and leaving, cancelling a reservation,
 * calling off a hosted meetup and showing a QR ticket. onMeets signs Tendai in and opens the Meets
 * tab, from where openEvent or openHike leads on. Faults, held answers and broken connections
 * shape what the app gets to hear. The outcome is read from the words on the screen, the phone's
 * log and the service's world.
 */
import type { Page } from 'playwright-core';
import { answerAlert, field, heading, hear } from './forms';
import { button, signIn, tab } from './member';
import { closeBrowser, holdAnswer, loseNetwork, onPhone, type Phone, until } from './phone';

afterAll(closeBrowser);

const onMeets = (journey: (phone: Phone) => Promise<void>): Promise<void> =>
  onPhone('harare', async (phone) => {
    await signIn(phone.page, 'tendai@livoza.example');
    await tab(phone.page, 'Meets').click();
    await journey(phone);
  });

async function openEvent(page: Page, title: string): Promise<void> {
  await button(page, `View ${title}`).first().click();
  await heading(page, title).waitFor();
}

/** Where Tendai has a place already. */
async function openHike(page: Page): Promise<void> {
  await page.getByText('My events', { exact: true }).click();
  await openEvent(page, 'Morning hike to the painted cave');
}

/**
 * The log notes what the app hands to the phone, such as "open https:…" for a map or "share …" for
 * a text.
 */
const phoneLog = (page: Page): Promise<string[]> => page.evaluate(() => (globalThis.phone as { log: string[] }).log);

/**
 * Hidden copies of a text are left out. waitFor accepts one match only, so the text must not be
 * visible twice either.
 */
const says = (page: Page, text: string): Promise<void> =>
  page.getByText(text, { exact: true }).filter({ visible: true }).waitFor();

test('a member joins a meetup, finds the way there, leaves it again, and waits for a place elsewhere', () =>
  onMeets(async ({ page, standin }) => {
    await openEvent(page, 'Braai and terrible board games');
    await says(page, 'Shown once you join.');
    // The answer is held so that the button's waiting text can be seen before the place is
    // confirmed.
    const letJoinGo = holdAnswer(standin.world, { path: '/events/', method: 'POST' });
    await button(page, 'Join this meetup').click();
    await button(page, 'One moment...').waitFor();
    letJoinGo();
    await says(page, 'Going');
    await page.getByRole('link', { name: /^Where everyone meets\. The house with the green gate/ }).click();
    await button(page, 'Share event').click();
    // The map was opened first and the event shared second, so the last two entries come in that
    // order.
    const [map, shared] = (await phoneLog(page)).slice(-2);
    expect(map).toMatch(/^open https:.*\?q=The%20house%20with%20the%20green%20gate%2C%2014%20Lanark%20Road/);
    expect(shared).toMatch(/^share Braai and terrible board games\n.*\nAvondale\nLivoza Meets$/);

    await button(page, 'Leave this meetup').click();
    // Keeping the place must change nothing: the same button is there for the second try.
    await answerAlert(page, 'Leave this meetup?', 'Keep it');
    await button(page, 'Leave this meetup').click();
    await answerAlert(page, 'Leave this meetup?', 'Leave');
    await button(page, 'Join this meetup').waitFor();
    await says(page, 'Cancelled');
    // The meeting place is hidden again as soon as the member has left.
    await says(page, 'Shown once you join.');

    await button(page, 'Report this meetup').click();
    await answerAlert(page, 'Report this meetup?', 'Report');
    await answerAlert(page, 'Thanks for telling us');
    expect(standin.world.reports).toMatchObject([
      { reason: 'Meetup', details: expect.stringMatching(/^Meetup \d+: Braai/) },
    ]);

    await button(page, 'Back').click();
    await openEvent(page, 'Five tables, five coffees');
    await button(page, 'Join event waitlist').click();
    await says(page, 'On Waitlist');
  }));

test('a reservation whose cancellation got no answer is cancelled, and one that stands says so', () =>
  onMeets(async ({ page, standin }) => {
    await openHike(page);
    const cancel = async () => {
      await button(page, 'Cancel reservation').click();
      await answerAlert(page, 'Cancel reservation?', 'Cancel reservation');
    };
    // Only the first cancellation is refused. The reservation stands, so the screen has to give
    // the reason and still say "Going".
    standin.world.faults.push({
      path: '/events/',
      method: 'DELETE',
      times: 1,
      status: 409,
      body: { detail: 'Too late.' },
    });
    await cancel();
    await hear(page, 'Too late.');
    await says(page, 'Going');

    await page.route('**/registration', async (route) => {
      // The service carries out the cancellation, but the connection breaks before its answer
      // arrives. The app has to end at "Cancelled" all the same, without an alert about the
      // failure.
      await route.fetch();
      await route.abort('connectionreset');
    });
    await cancel();
    await says(page, 'Cancelled');
    await button(page, 'Reserve my place').waitFor();
    expect(await page.getByRole('alert').count()).toBe(0);
  }));

test('a host calls a meetup off', () =>
  onMeets(async ({ page, standin }) => {
    await openEvent(page, 'Mbira for beginners');
    await says(page, "You're hosting");
    standin.world.faults.push({ path: '/events/meetups/', times: 1, status: 409, body: { detail: 'Not now.' } });
    // The single fault is used up in the first round, so the same steps are refused once and then
    // succeed. The button must outlast the refusal, or the second round could not press it.
    for (const isRefused of [true, false]) {
      await button(page, 'Cancel meetup').click();
      await answerAlert(page, 'Cancel your meetup?', 'Cancel meetup');
      await answerAlert(page, isRefused ? 'Not now.' : 'Meetup cancelled');
    }
    await button(page, 'Cancel meetup').waitFor({ state: 'detached' });
    await says(page, 'This meetup was cancelled.');
    expect(standin.world.meets.find(({ title }) => title.startsWith('Mbira'))?.state).toBe('cancelled');
  }));

test('a ticket stays on the screen when a refresh fails, goes when the service refuses it, and opens again without a network', () =>
  onMeets(async ({ page, standin }) => {
    await openHike(page);
    // Each call spoils just the next request under /events/, so the "Try again" after it succeeds.
    const fail = (status: number) =>
      standin.world.faults.push({ path: '/events/', times: 1, status, body: { detail: 'Not ready yet.' } });
    fail(409);
    await button(page, 'My QR ticket').click();
    await says(page, 'Not ready yet.');
    await button(page, 'Try again').click();
    const code = field(page, 'Signed QR ticket for Morning hike to the painted cave');
    await code.waitFor();
    // A 409 is the service's refusal, and the code must vanish even though it was on the screen a
    // moment ago. The 500 further down is a mere failure, which leaves the code in place and adds
    // a notice.
    fail(409);
    await button(page, 'Refresh ticket').click();
    await code.waitFor({ state: 'detached' });
    await says(page, 'Not ready yet.');
    await button(page, 'Try again').click();
    await code.waitFor();
    fail(500);
    await button(page, 'Refresh ticket').click();
    await hear(page, 'Refresh failed.');
    await button(page, 'Refresh ticket').click();
    await until('the ticket is fresh', async () => (await page.getByText('Refresh failed.').count()) === 0);

    await button(page, 'Back').last().click();
    // The ticket was closed before the network went, so the code that opens now can come only from
    // what the phone kept. The notice says that it could not be refreshed.
    await loseNetwork(page);
    await button(page, 'My QR ticket').click();
    await code.waitFor();
    await hear(page, 'Refresh failed.');
  }));
