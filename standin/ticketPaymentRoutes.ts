/*
 * Plays both the ticket shop and the payment gateway behind it. initiate adds an open payment and
 * marks the place as pending; a web payment is then settled by the answer posted to the gateway's
 * page, another method by repeated looks through reconcile or verify. Both paths end in settle,
 * which writes the payment's status and the member's place together. world.paymentScenario steers
 * the outcome, and some scenarios are used up by one start.
 */
import type { PaymentMethod } from '../src/meets/checkout/payment';
import { idOf, numberField, optionalText, textField } from './fields';
import { memberRoute, openRoute, Refusal, Reply, type Route } from './http';
import { hasSeat, requireMeet, setPlace } from './meetRoutes';
import type { Member } from './members';
import { type Meet, memberWithId, type PaymentScenario, type TicketPayment, type World } from './world';

/** No machine has this name: the browser's phone shows the gateway's pages from here. */
const GATEWAY = 'https://pay.gateway.test';

/** A prompt is answered between the second and the third look. */
const LOOKS_BEFORE_ANSWER = 2;

const PLACES = { paid: 'confirmed', paid_without_ticket: 'refund_required', ended: 'payment_failed' } as const;

function settle(world: World, payment: TicketPayment, status: keyof typeof PLACES): void {
  payment.status = status;
  // A payment whose meet or member is gone is still settled, only without a place to change.
  const meet = world.meets.find(({ id }) => id === payment.meet);
  const member = memberWithId(world, payment.member);
  if (meet && member) setPlace(meet, member, PLACES[status]);
}

const paidAs = ({ paymentScenario }: World) =>
  paymentScenario === 'paid_without_ticket' ? 'paid_without_ticket' : 'paid';

/** Asks the gateway how things stand. A page is settled by who looks at it, a prompt by itself. */
function look(world: World, payment: TicketPayment): TicketPayment {
  payment.looks += 1;
  // Looks 1 and 2 leave a prompt open and look 3 answers it, since 3 is the first count above 2.
  // The scenario 'held' keeps it open however often it is asked.
  const isAnswered =
    payment.method !== 'web' && payment.looks > LOOKS_BEFORE_ANSWER && world.paymentScenario !== 'held';
  // Only an open payment is settled, so later looks leave the place alone.
  if (payment.status === 'open' && isAnswered) {
    settle(world, payment, world.paymentScenario === 'declined' ? 'ended' : paidAs(world));
  }
  return payment;
}

function addressesOf({ reference, method }: TicketPayment) {
  const page = method === 'web' ? `${GATEWAY}/page/${reference}` : null;
  return { reference, poll_url: `${GATEWAY}/poll/${reference}`, redirect_url: page };
}

const paymentsOf = (world: World, member: Member): TicketPayment[] =>
  world.ticketPayments.filter((payment) => payment.member === member.id);

function recover(world: World, member: Member, meet: Meet) {
  // Payments without a token stay out here and are reached by reference through reconcile. This
  // does not call look, so asking does not bring a prompt closer to its answer.
  const known = paymentsOf(world, member).find(
    ({ token, meet: id, status }) =>
      token !== null && id === meet.id && ['open', 'paid_without_ticket'].includes(status),
  );
  if (!known) return { found: false };
  const isOpen = known.status === 'open';
  return { found: true, method: known.method, ...addressesOf(known), reconciliation_required: !isOpen };
}

function addPayment(world: World, given: Omit<TicketPayment, 'reference' | 'looks'>): TicketPayment {
  const payment = { ...given, reference: `LVZ-${world.nextId()}`, looks: 0 };
  world.ticketPayments.push(payment);
  return payment;
}

const priceOf = (meet: Meet): number => meet.priceCents / 100;

/** A scenario about a start goes for one, and all is well afterwards. */
function takeScenario(world: World, scenario: PaymentScenario): boolean {
  if (world.paymentScenario !== scenario) return false;
  world.paymentScenario = 'paid';
  return true;
}

function initiate(world: World, member: Member, meet: Meet, body: Record<string, unknown>) {
  const token = textField(body, 'recovery_token');
  const method = textField(body, 'method') as PaymentMethod;
  const amount = numberField(body, 'expected_amount');
  // The token makes a start repeatable: the same one returns the payment it made before, with no
  // second payment and no new price check. This comes before the seat check, or a repeat after
  // paying would get a 409 instead of its addresses.
  const known = paymentsOf(world, member).find((payment) => payment.token === token);
  if (known) {
    if (known.status === 'heard') known.status = 'open';
    return started(known);
  }
  if (hasSeat(meet, member)) throw new Refusal(409, 'You have a ticket for this event already.');
  if (method !== 'web' && !/^07\d{8}$/.test(optionalText(body, 'phone') ?? '')) {
    throw new Refusal(422, 'This is no mobile money number.');
  }
  const payment = { member: member.id, meet: meet.id, method, status: 'open' } as const;
  // Adds an open payment without a token, which the search below finds at once, so this start ends
  // in the 409 that gives only a reference.
  if (takeScenario(world, 'known_by_reference')) addPayment(world, { ...payment, method: 'ecocash', token: null });
  const elsewhere = paymentsOf(world, member).find((one) => one.token !== token && one.status === 'open');
  if (elsewhere) {
    const { reference } = elsewhere;
    const message = 'Another payment of yours is still being checked.';
    throw new Refusal(409, { message, reconcile_reference_only: true, reference, payment_type: 'event_ticket' });
  }
  // Raised before the comparison, so an amount that was right is turned down: 1000 cents become
  // 1200, and an expected 10 no longer equals 12. The rise stays, so a new start must expect 12.
  if (takeScenario(world, 'price_changed')) meet.priceCents += 200;
  // Answered as a normal reply with the current price; this start has added no payment and left
  // the place unchanged.
  if (amount !== priceOf(meet)) {
    const message = `The ticket is USD ${priceOf(meet).toFixed(2)} now.`;
    return { status: 'preflight_rejected', retry_allowed: true, amount: priceOf(meet), message };
  }
  setPlace(meet, member, 'payment_pending');
  // Keeps the payment as 'heard' before the 504, so that reconcile can answer 'created' and a
  // repeat with the same token finds and opens it.
  if (takeScenario(world, 'answer_lost')) {
    addPayment(world, { ...payment, token, status: 'heard' });
    throw new Refusal(504, 'Gateway Timeout');
  }
  return started(addPayment(world, { ...payment, token }));
}

const started = (payment: TicketPayment) => ({ payment_type: 'event_ticket', ...addressesOf(payment) });

const STATUS_WORDS = {
  open: 'sent',
  paid: 'paid',
  paid_without_ticket: 'refund_required',
  ended: 'cancelled',
};

function reconcile(world: World, member: Member, body: Record<string, unknown>) {
  const token = optionalText(body, 'recovery_token');
  const reference = optionalText(body, 'reference');
  // A token, when given, decides alone; the reference counts only without one.
  const known = paymentsOf(world, member).find((one) => (token ? one.token === token : one.reference === reference));
  // The start never came.
  if (!known) return { retry_allowed: true };
  // Returns before look, so this check does not count as one; STATUS_WORDS has no word for
  // 'heard'.
  if (known.status === 'heard') return { status: 'created', retry_same_request_allowed: true };
  // look may settle the payment, so the status is read from what it returns.
  const { status, method } = look(world, known);
  return {
    ...started(known),
    method,
    status: STATUS_WORDS[status as keyof typeof STATUS_WORDS],
    retry_allowed: status === 'ended',
  };
}

function verify(world: World, member: Member, pollUrl: string) {
  // Rebuilds the addresses to compare them, so poll_url must come back exactly as addressesOf made
  // it.
  const known = paymentsOf(world, member).find((payment) => addressesOf(payment).poll_url === pollUrl);
  if (!known) throw new Refusal(404, 'There is no such payment.');
  const { status } = look(world, known);
  if (status === 'paid') return { paid: true, status: 'confirmed' };
  if (status === 'paid_without_ticket') return { paid: true, status: 'paid' };
  return { paid: false, status: STATUS_WORDS[status as keyof typeof STATUS_WORDS] };
}

/** The gateway's own page, as its makers might have drawn it. */
function gatewayPage(content: string): Reply {
  const page = `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Payment</title><style>
body { margin: 0; padding: 32px 24px; font: 16px/1.5 system-ui, sans-serif; color: #1d2733; background: #f4f6f8; }
h1 { font-size: 22px; margin: 0 0 8px; } form { display: grid; gap: 12px; margin-top: 24px; }
button { min-height: 48px; border: 0; border-radius: 8px; font: 600 16px system-ui, sans-serif; color: #fff; background: #1b6e4b; }
button + button { color: #1d2733; background: #dfe5ea; }
</style>${content}</html>`;
  return new Reply(200, page, { 'content-type': 'text/html; charset=utf-8' });
}

export const ticketPaymentRoutes: readonly Route[] = [
  memberRoute('POST', '/events/:id/paynow/recover', ({ world, member, params }) =>
    recover(world, member, requireMeet(world, member, idOf(params.id))),
  ),
  memberRoute('POST', '/events/:id/paynow/initiate', ({ world, member, params, body }) =>
    initiate(world, member, requireMeet(world, member, idOf(params.id)), body),
  ),
  memberRoute('POST', '/events/paynow/verify', ({ world, member, body }) =>
    verify(world, member, textField(body, 'poll_url')),
  ),
  memberRoute('POST', '/subscriptions/paynow/reconcile', ({ world, member, body }) => reconcile(world, member, body)),
  openRoute('GET', '/gateway/page/:reference', ({ params }) =>
    gatewayPage(`<h1>Pay Livoza Meets</h1>${params.reference}
<form method="post"><button name="answer" value="pay">Pay now</button><button name="answer" value="decline">Decline</button></form>`),
  ),
  openRoute('POST', '/gateway/page/:reference', ({ world, params, raw }) => {
    const payment = world.ticketPayments.find(({ reference }) => reference === params.reference);
    // A second answer or an unknown reference ends here, so a settled payment keeps its outcome.
    if (payment?.status !== 'open') return gatewayPage('<h1>This payment is closed</h1>');
    // The pressed button is the whole body of the form; every other body counts as declined.
    const isPaid = raw.toString() === 'answer=pay';
    settle(world, payment, isPaid ? paidAs(world) : 'ended');
    return gatewayPage(`<h1>${isPaid ? 'Thank you' : 'Nothing was paid'}</h1>You can go back to Livoza.`);
  }),
];
