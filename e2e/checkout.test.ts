import type { Page } from 'playwright-core';
import type { PaymentScenario } from '../standin/world';
import { answerAlert } from './forms';
import { button, openScreen, signIn } from './member';
import { closeBrowser, holdAnswer, letPass, onPhone, type Phone, until } from './phone';

afterAll(closeBrowser);

const JAZZ = { eventId: 501, title: 'Jazz under the jacarandas', priceLabel: 'USD 12.00' };

const openCheckout = (page: Page) => openScreen(page, 'MeetCheckout', JAZZ);
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

/** Waits for a while that passes quickly on the phone; the service answers at its own pace. */
const comes = (page: Page, title: string): Promise<void> =>
  until(`"${title}" comes`, async () => {
    if (await heading(page, title).isVisible()) return true;
    await letPass(page, 5);
    return false;
  });

/** Tendai at the checkout, with what becomes of the payments. */
const atCheckout = (scenario: PaymentScenario, journey: (phone: Phone) => Promise<void>) =>
  onPhone('harare', async (phone) => {
    const { page, standin } = phone;
    standin.world.paymentScenario = scenario;
    await page.clock.install();
    await signIn(page, 'tendai@livoza.example');
    await openCheckout(page);
    await journey(phone);
  });

async function payByPrompt(page: Page): Promise<void> {
  await button(page, 'EcoCash. Recommended').click();
  await page.getByLabel('Phone number').fill('+263 77 123 4567');
  await button(page, 'Send USSD prompt').click();
}

async function answerOnPage(page: Page, answer: 'Pay now' | 'Decline'): Promise<void> {
  await page.frameLocator('iframe').getByRole('button', { name: answer }).click();
  await page
    .frameLocator('iframe')
    .getByRole('heading', { name: /Thank you|Nothing was paid/ })
    .waitFor();
  await button(page, 'Close browser').click();
}

const paymentsAt = ({ standin }: Phone) => standin.world.ticketPayments.map(({ status }) => status);

test('a prompt is paid while the app is killed, and the ticket is there at the return, in one place', () =>
  atCheckout('held', async (phone) => {
    const { page, standin, restart } = phone;
    await payByPrompt(page);
    await heading(page, 'Check your phone').waitFor();

    await restart();
    await openCheckout(page);
    await heading(page, 'Checking your payment').waitFor();
    standin.world.paymentScenario = 'paid';
    await comes(page, "You're going");
    expect(paymentsAt(phone)).toEqual(['paid']);
    await button(page, 'Open QR ticket').click();
    await heading(page, "You're going").waitFor({ state: 'detached' });
    const code = page.getByLabel(/^Signed QR ticket for /);
    const place = await code.boundingBox();
    standin.world.faults.push({ path: `/events/${JAZZ.eventId}/ticket`, times: 9, status: 500 });
    await button(page, 'Refresh ticket').click();
    await page.getByText('Showing the current ticket. Refresh failed.').waitFor();
    // It may be before the scanner.
    expect(await code.boundingBox()).toEqual(place);
  }));

test('a card is declined on the web page, and pays at the second try', () =>
  atCheckout('paid', async (phone) => {
    const { page } = phone;
    await button(page, 'Other. Card / Bank').click();
    await button(page, 'Continue').click();
    await button(page, 'Close browser').click();
    await button(page, 'Resume secure checkout').click();
    await answerOnPage(page, 'Decline');
    await comes(page, 'Ready to try again');
    await button(page, 'Try again').click();
    await button(page, 'Other. Card / Bank').click();
    await button(page, 'Continue').click();
    await answerOnPage(page, 'Pay now');
    await comes(page, "You're going");
    expect(paymentsAt(phone)).toEqual(['ended', 'paid']);
  }));

test('the page of a payment that was begun before the member left waits for them', () =>
  atCheckout('paid', async (phone) => {
    const { page, standin, emit } = phone;
    let answer = () => {};
    const until = new Promise<void>((resolve) => {
      answer = resolve;
    });
    standin.world.faults.push({ path: '/events/501/paynow/initiate', times: 1, until });
    await button(page, 'Other. Card / Bank').click();
    await button(page, 'Continue').click();
    await heading(page, 'Setting up payment').waitFor();
    await emit('appState', 'background');
    answer();
    await page.getByText('Tap Resume secure checkout').waitFor();
    await emit('appState', 'active');
    await button(page, 'Resume secure checkout').click();
    await answerOnPage(page, 'Pay now');
    await comes(page, "You're going");
    expect(paymentsAt(phone)).toEqual(['paid']);
  }));

test('a new price is told before anything is paid, and a lost answer leads to no second payment', () =>
  atCheckout('price_changed', async (phone) => {
    const { page, standin } = phone;
    await payByPrompt(page);
    await heading(page, 'Event details changed').waitFor();
    await page.getByText('USD 14.00', { exact: true }).waitFor();
    expect(paymentsAt(phone)).toEqual([]);
    await button(page, 'Back to event').click();

    standin.world.paymentScenario = 'answer_lost';
    await openScreen(page, 'MeetCheckout', { ...JAZZ, priceLabel: 'USD 14.00' });
    await payByPrompt(page);
    await heading(page, 'Checking your payment').waitFor();
    await comes(page, "You're going");
    expect(paymentsAt(phone)).toEqual(['paid']);
  }));

test('whoever left before the payment began hears that it may go through, and comes back to it', () =>
  atCheckout('answer_lost', async (phone) => {
    const { page, standin } = phone;
    const letGo = holdAnswer(standin.world, { path: '/events/501/paynow/initiate' });
    await payByPrompt(page);
    await heading(page, 'Setting up payment').waitFor();
    await button(page, 'Close checkout').click();
    await heading(page, 'Event checkout').waitFor({ state: 'detached' });
    letGo();
    await answerAlert(page, `${JAZZ.title}: It may still go through.`);
    await openCheckout(page);
    await comes(page, "You're going");
    expect(paymentsAt(phone)).toEqual(['paid']);
  }));

test('money without a ticket is told of, and no second payment begins', () =>
  atCheckout('paid_without_ticket', async (phone) => {
    const { page } = phone;
    await payByPrompt(page);
    await heading(page, 'Check your phone').waitFor();
    await comes(page, 'Payment needs review');
    await button(page, 'Back to event').click();
    await openCheckout(page);
    await comes(page, 'Payment needs review');
    expect(paymentsAt(phone)).toEqual(['paid_without_ticket']);
  }));

test('a payment that was begun elsewhere brings the seat', () =>
  atCheckout('known_by_reference', async (phone) => {
    const { page } = phone;
    await payByPrompt(page);
    await heading(page, 'Checking your payment').waitFor();
    await comes(page, "You're going");
    expect(paymentsAt(phone)).toEqual(['paid']);
  }));
