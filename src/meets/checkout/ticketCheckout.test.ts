import type { MeetEvent } from '../meetEvent';
import { MeetApiError } from '../meetsRequest';
import type { CheckoutStep } from './checkoutContext';
import { readMeetPayment } from './payment';
import { EVENT_GONE, type Script, ScriptedPayments } from './scriptedPayments';
import { CALM, type ScriptedCheckout, ScriptedPhone, ScriptedTime, type Weather } from './scriptedPhone';
import { chooseMethod, leave, open, openPage, pay, tryAgain, typePhone } from './ticketCheckout';

const JAZZ = 7;
const SALSA = 8;

const OWN_STEPS: readonly CheckoutStep[] = ['method', 'details'];
const ENDS: readonly CheckoutStep[] = ['confirmed', 'review', 'retry_allowed', 'refresh_required'];

/** Mulberry32: the same numbers for the same seed. */
function dice(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** What the member does next, as the screen invites to. */
function act({ checkout }: ScriptedCheckout, method: 'ecocash' | 'web'): void {
  const { step } = checkout.state.getState();
  if (step === 'method') chooseMethod(checkout, method);
  else if (step === 'details') {
    typePhone(checkout, '+263 77 123-4567');
    pay(checkout);
    // An impatient finger.
    pay(checkout);
  } else if (step === 'retry_allowed') tryAgain(checkout);
}

/** Who is about to pay sees what it will cost, and nothing of another payment. */
function expectOwnPrice({ checkout }: ScriptedCheckout): void {
  const { step, priceLabel, reference } = checkout.state.getState();
  const isRight = priceLabel === `USD ${checkout.memory.quote?.toFixed(2)}` && reference === null;
  if (OWN_STEPS.includes(step) && !isRight) throw new Error(`At "${step}" there shows ${priceLabel}, ${reference}.`);
}

/** Nobody is asked to pay for what is paid for. A member who types may not know yet of what happened elsewhere. */
function expectNothingPaid(service: ScriptedPayments, step: CheckoutStep): void {
  const isAsked = OWN_STEPS.includes(step) || step === 'retry_allowed';
  const isPaid = service.hasPayment(JAZZ) || (step !== 'details' && service.hasSeat(JAZZ));
  if (isAsked && isPaid) throw new Error(`Asked to pay again, at "${step}".`);
}

/** Whoever waits has exactly one thing to wait for; who needn't wait has none. */
function expectOneWait({ checkout, busy }: ScriptedCheckout): void {
  const { step } = checkout.state.getState();
  const { timers, payments, events, records } = busy();
  const waits = timers + payments;
  const isWaiting = !OWN_STEPS.includes(step) && !ENDS.includes(step);
  const isRight = isWaiting ? waits === 1 || (waits === 0 && events + records > 0) : waits === 0;
  if (!isRight) throw new Error(`At "${step}" there wait ${JSON.stringify(busy())}.`);
}

const scripts: Record<string, Script> = {
  paid: { fates: ['paid'] },
  'declined, then paid': { fates: ['declined', 'paid'] },
  'paid without a ticket': { fates: ['paidWithoutTicket'] },
  'written down only, then paid': { fates: ['paid'], hearsOnly: true },
  'paid, but not to be verified': { fates: ['paid'], isUnverifiable: true },
  'another price': { fates: ['paid'], newPrice: 'preflight_rejected' },
  'another price, to be tried again': { fates: ['paid'], newPrice: 'price_changed' },
  'paid elsewhere for the same seat': { fates: ['paid'], earlier: { eventId: JAZZ, fate: 'paid' } },
  'paid elsewhere for another seat': { fates: ['paid'], earlier: { eventId: SALSA, fate: 'paid' } },
  'declined elsewhere': { fates: ['paid'], earlier: { eventId: JAZZ, fate: 'declined' } },
  'found with its addresses': { fates: ['paid'], earlier: { eventId: JAZZ, fate: 'paid' }, finds: 'addresses' },
  'found by its reference': { fates: ['paid'], earlier: { eventId: JAZZ, fate: 'declined' }, finds: 'reference' },
  'found without a reference': { fates: ['paid'], earlier: { eventId: JAZZ, fate: 'declined' }, finds: 'existence' },
};

const names = Object.keys(scripts);

interface Plan {
  script: Script;
  method: 'ecocash' | 'web';
  diesAt?: number;
  weather?: Weather;
  /** The member doesn't come back to a changed event. */
  endsAtChange?: boolean;
  /** Called after each moment; may kill the phone, leave the checkout or go to another event. */
  disturb?: (phone: ScriptedPhone, checkouts: ScriptedCheckout[]) => void;
}

/** A member who wants that one seat, and comes back until all is said. */
async function visit({ script, method, diesAt, weather = CALM, endsAtChange, disturb }: Plan) {
  const time = new ScriptedTime();
  const service = new ScriptedPayments(script, () => time.now);
  const disk = new Map<string, string>();
  const start = (dies?: number) => {
    const phone = new ScriptedPhone({ time, service, disk, weather, diesAt: dies });
    return { phone, checkouts: [phone.openCheckout({ eventId: JAZZ, priceLabel: service.priceLabel(JAZZ) })] };
  };
  let { phone, checkouts } = start(diesAt);
  let hasDied = false;
  const told = new Set<string>();
  let lastStep: CheckoutStep | undefined;
  for (let moment = 0; moment < 3000; moment += 1) {
    await time.settle();
    if (!phone.isAlive) {
      hasDied = true;
      ({ phone, checkouts } = start());
      continue;
    }
    for (const checkout of checkouts) {
      expectOneWait(checkout);
      expectOwnPrice(checkout);
    }
    const [own] = checkouts;
    const { step, message = '' } = own?.checkout.state.getState() ?? {};
    told.add(message);
    if (weather === CALM && step && step !== lastStep) expectNothingPaid(service, step);
    lastStep = step;
    const isOver = step === 'confirmed' || step === 'review' || (endsAtChange && step === 'refresh_required');
    if (own && step && isOver) return { service, step, hasDied, phone, time, disk, told, state: own.checkout.state };
    disturb?.(phone, checkouts);
    if (!phone.isAlive) continue;
    for (const checkout of checkouts) act(checkout, method);
    for (const [index, { checkout }] of checkouts.entries()) {
      if (checkout.state.getState().step !== 'refresh_required') continue;
      leave(checkout);
      const { eventId } = checkout.ticket;
      checkouts[index] = phone.openCheckout({ eventId, priceLabel: service.priceLabel(eventId) });
    }
    const isMoving = (await time.step()) || own?.checkout.state.getState().step !== step;
    if (!isMoving) throw new Error(`Nothing follows on "${step}".`);
  }
  throw new Error('It never ends.');
}

function expectTruth({ service, step }: { service: ScriptedPayments; step: CheckoutStep }): void {
  const hasEnded = (status: string) => service.payments.some((payment) => payment.status === status);
  expect(service.doubles).toEqual([]);
  expect(
    step === 'confirmed' ? service.event(JAZZ).registration?.status === 'confirmed' : hasEnded('paidWithoutTicket'),
  ).toBe(true);
}

test.each(names)('killed at any step, nobody pays twice and the truth is told: %s', async (name) => {
  const script = scripts[name] as Script;
  for (const method of ['ecocash', 'web'] as const) {
    for (let diesAt = 1; ; diesAt += 1) {
      const end = await visit({ script, method, diesAt });
      expectTruth(end);
      while (await end.time.step());
      // Only money without a ticket is still followed, and the last word stays.
      const isFollowed = end.step === 'review';
      if (end.phone.isAlive) expect([end.state.getState().step, end.disk.size]).toEqual([end.step, isFollowed ? 1 : 0]);
      if (!end.hasDied) break;
    }
  }
});

test('nor when a slow store delays the start, and the app is killed while it travels', async () => {
  let trips = 0;
  const weather: Weather = {
    trip() {
      trips += 1;
      // The third call is the start.
      return { there: trips === 3 ? 25_000 : 100, back: 100 };
    },
    store: () => ({ ms: trips < 3 ? 20_000 : 5 }),
  };
  const disturb: Plan['disturb'] = (phone, [own]) => {
    if (trips === 3 && own?.checkout.state.getState().step === 'initiating') phone.kill();
  };
  const end = await visit({ script: { fates: ['paid'] }, method: 'ecocash', weather, disturb });
  expectTruth(end);
  expect(end.hasDied).toBe(true);
});

test('a start that is held up on the phone still counts after the member has left and come back', async () => {
  let trips = 0;
  const weather: Weather = {
    ...CALM,
    // The third call is the start.
    trip() {
      trips += 1;
      return trips === 3 ? { held: 40_000, there: 20_000, back: 100 } : CALM.trip();
    },
  };
  let hasLeft = false;
  const disturb: Plan['disturb'] = (_phone, [own]) => {
    if (hasLeft || own?.checkout.state.getState().step !== 'initiating' || trips < 3) return;
    hasLeft = true;
    open(own.checkout);
  };
  expectTruth(await visit({ script: { fates: ['paid'] }, method: 'ecocash', weather, disturb }));
  expect(hasLeft).toBe(true);
});

test('a store that has become slow holds no outcome back', async () => {
  let calls = 0;
  const weather: Weather = {
    ...CALM,
    store() {
      calls += 1;
      // After the record was written.
      return { ms: calls > 3 ? 3_600_000 : 5 };
    },
  };
  const { time } = await visit({ script: { fates: ['paid'] }, method: 'ecocash', weather });
  expect(time.now - new ScriptedTime().now).toBeLessThan(600_000);
});

test.each([
  { who: 'has waited', leaves: false },
  { who: 'comes back', leaves: true },
])('a member who $who and may try again is told why the first try was refused', async ({ leaves }) => {
  const refusal = 'This number has no EcoCash wallet.';
  let trips = 0;
  const trip = () => {
    trips += 1;
    return CALM.trip();
  };
  let hasLeft = !leaves;
  const disturb: Plan['disturb'] = (_phone, [own]) => {
    // The third call is the start.
    if (hasLeft || trips < 3 || !own) return;
    hasLeft = true;
    open(own.checkout);
  };
  const script = { fates: ['paid'], refusal } as const;
  const end = await visit({ script, method: 'ecocash', weather: { ...CALM, trip }, disturb });
  expectTruth(end);
  expect(hasLeft).toBe(true);
  expect([...end.told]).toContain(refusal);
});

test.each([
  { name: 'after the app was killed', moment: 4, interrupt: (phone: ScriptedPhone) => phone.kill() },
  {
    name: 'when its checkout opens again before the store has it',
    moment: 1,
    interrupt: (_phone: ScriptedPhone, { checkout }: ScriptedCheckout) => open(checkout),
  },
])('a payment that is known by its reference alone is still known $name', async ({ moment, interrupt }) => {
  let moments = 0;
  const disturb: Plan['disturb'] = (phone, [own]) => {
    if (!own || own.checkout.state.getState().reference === null) return;
    moments += 1;
    if (moments === moment) interrupt(phone, own);
  };
  const end = await visit({
    script: scripts['paid elsewhere for another seat'] as Script,
    method: 'ecocash',
    disturb,
  });
  expectTruth(end);
  expect(moments).toBeGreaterThanOrEqual(moment);
  expect([...end.told].join()).not.toContain('try again');
});

test('until the service has answered, nobody is asked to pay', async () => {
  let trips = 0;
  const weather: Weather = {
    ...CALM,
    trip() {
      trips += 1;
      return { ...CALM.trip(), lost: trips > 4 ? undefined : 'request' };
    },
  };
  const steps = new Set<CheckoutStep | undefined>();
  const disturb: Plan['disturb'] = (_phone, [own]) => void steps.add(own?.checkout.state.getState().step);
  const script = scripts['found with its addresses'] as Script;
  expectTruth(await visit({ script, method: 'ecocash', weather, disturb }));
  expect([...steps]).toEqual(['restoring', 'reconciling']);
});

test.each([404, 403])('an event refused with %i is not waited for; a payment made for it is', async (goneStatus) => {
  const end = async (script: Partial<Script>) => {
    const plan = { script: { fates: ['paid'], goneStatus, ...script }, method: 'ecocash', endsAtChange: true } as const;
    const { step, state } = await visit(plan);
    return [step, state.getState().message];
  };
  expect(await end({ eventGoes: 'before' })).toEqual(['refresh_required', EVENT_GONE]);
  expect(await end({ eventGoes: 'atStart' })).toEqual(['refresh_required', EVENT_GONE]);
  const earlier = { eventId: JAZZ, fate: 'paidWithoutTicket' } as const;
  expect(await end({ eventGoes: 'before', earlier, finds: 'reference' })).toContain('review');
});

test('only a number that can pay is asked to', async () => {
  const time = new ScriptedTime();
  const service = new ScriptedPayments({ fates: ['paid'] }, () => time.now);
  const phone = new ScriptedPhone({ time, service, disk: new Map(), weather: CALM });
  const { checkout } = phone.openCheckout({ eventId: JAZZ, priceLabel: 'Early bird, USD 5' });
  const payFrom = async (number: string) => {
    typePhone(checkout, number);
    pay(checkout);
    while (await time.step());
    return [checkout.state.getState().step, service.payments.length];
  };
  while (await time.step());
  expect(checkout.state.getState().priceLabel).toBe('Early bird, USD 5');
  chooseMethod(checkout, 'ecocash');
  expect(await payFrom('077 123 456')).toEqual(['details', 0]);
  expect(checkout.state.getState().message).toContain('valid Zimbabwe EcoCash number');
  expect(await payFrom('077 123 4567')).toEqual(['confirmed', 1]);
});

/** A payment that will be paid, and the way to open its checkout once more. */
async function beginPayment(
  method: 'ecocash' | 'web',
  hasBegun: (sent: number, stored: string) => boolean,
  script: Partial<Script> = {},
) {
  const time = new ScriptedTime();
  const service = new ScriptedPayments({ fates: ['paid'], ...script }, () => time.now);
  const disk = new Map<string, string>();
  const open = (priceLabel = 'USD 5.00', weather = CALM) =>
    new ScriptedPhone({ time, service, disk, weather }).openCheckout({ eventId: JAZZ, priceLabel });
  const first = open();
  while (!hasBegun(service.payments.length, [...disk.values()].join())) {
    act(first, method);
    await time.step();
  }
  return { time, service, disk, first, open };
}

interface Start {
  name: string;
  script?: Partial<Script>;
  error?: MeetApiError;
  lost?: 'answer';
  /** The member leaves while the phone stores the record. */
  isUnsent?: boolean;
  /** The member leaves when the service has answered. */
  isAnswered?: boolean;
  /** The prompt has come all the same, and the member has answered it. */
  isPaid?: boolean;
  /** The event whose checkout the member has opened next when it fails. */
  next?: number;
  told: string[];
}

test.each<Start>([
  { name: 'refused', script: { refusal: 'This number has no EcoCash wallet.' }, told: ['Payment not started'] },
  { name: 'refused for now', error: new MeetApiError('Please wait.', 429), told: ['Payment not started'] },
  {
    name: 'refused while its screen calls it a payment that is being checked',
    script: { refusal: 'This number has no EcoCash wallet.' },
    isAnswered: true,
    told: ['Payment not started'],
  },
  {
    name: 'refused for now while its screen calls it a payment that is being checked',
    error: new MeetApiError('Please wait.', 429),
    isAnswered: true,
    told: ['Payment not started'],
  },
  {
    name: "refused behind another event's checkout",
    script: { refusal: 'This number has no EcoCash wallet.' },
    next: SALSA,
    told: ['Payment not started'],
  },
  { name: 'refused for its price', script: { newPrice: 'preflight_rejected' }, told: ['Payment not started'] },
  {
    name: 'refused as it is under way',
    error: new MeetApiError('It is being checked.', 409, { detail: { reconciliation_required: true } }),
    told: ['Payment not confirmed'],
  },
  {
    name: 'refused as it is under way, which its screen says',
    error: new MeetApiError('It is being checked.', 409, { detail: { reconciliation_required: true } }),
    isAnswered: true,
    told: [],
  },
  { name: 'left without an answer', lost: 'answer', told: ['Payment not confirmed'] },
  { name: 'left without an answer, though it brought the seat', lost: 'answer', isPaid: true, told: [] },
  { name: 'left without an answer, and seen at a new checkout', lost: 'answer', next: JAZZ, told: [] },
  { name: 'not even sent', isUnsent: true, told: ['Payment not started'] },
  { name: 'answered', told: [] },
])('whoever has left hears once of a start that is $name, and never pays twice', async (given) => {
  const { script, error, lost, isUnsent, isAnswered, isPaid, next, told } = given;
  const time = new ScriptedTime();
  const service = new ScriptedPayments({ fates: ['paid'], ...script }, () => time.now);
  if (error) {
    jest.spyOn(service, 'initiate').mockImplementationOnce(() => {
      throw error;
    });
  }
  let trips = 0;
  const trip = () => {
    trips += 1;
    // The third call is the start.
    return { ...CALM.trip(), lost: trips === 3 ? lost : undefined };
  };
  const phone = new ScriptedPhone({ time, service, disk: new Map(), weather: { ...CALM, trip } });
  const visitCheckout = (eventId: number) => phone.openCheckout({ eventId, priceLabel: service.priceLabel(eventId) });
  const first = visitCheckout(JAZZ);
  while (isUnsent ? first.checkout.state.getState().step !== 'initiating' : trips < 3) {
    act(first, 'ecocash');
    await time.step();
  }
  while (isAnswered && first.checkout.state.getState().step === 'initiating') await time.step();
  leave(first.checkout);
  while (isPaid && !service.hasSeat(JAZZ)) {
    await time.step();
    for (const payment of service.payments) payment.settlesAt = time.now;
  }
  const seen = next === undefined ? null : visitCheckout(next);
  while (await time.step());
  expect(phone.told).toEqual(told);

  const last = seen && next === JAZZ ? seen : visitCheckout(JAZZ);
  while (last.checkout.state.getState().step !== 'confirmed') {
    act(last, 'ecocash');
    await time.step();
  }
  expectTruth({ service, step: 'confirmed' });
  expect(phone.told).toEqual(told);
});

test.each(['paid', 'declined'] as const)(
  'whoever has heard at a new checkout that the payment was %s hears of no doubt later',
  async (fate) => {
    const time = new ScriptedTime();
    const service = new ScriptedPayments({ fates: [fate] }, () => time.now);
    let trips = 0;
    const trip = () => {
      trips += 1;
      // The start's answer is lost. Whether they have the seat is asked next, and takes long.
      if (trips === 4) return { there: 100, back: 25_000 };
      return { ...CALM.trip(), lost: trips === 3 ? ('answer' as const) : undefined };
    };
    const phone = new ScriptedPhone({ time, service, disk: new Map(), weather: { ...CALM, trip } });
    const visit = () => phone.openCheckout({ eventId: JAZZ, priceLabel: service.priceLabel(JAZZ) });
    const first = visit();
    while (trips < 3) {
      act(first, 'ecocash');
      await time.step();
    }
    leave(first.checkout);
    while (trips < 4) await time.step();
    const second = visit();
    while (!ENDS.includes(second.checkout.state.getState().step)) await time.step();
    leave(second.checkout);
    while (await time.step());
    expect(phone.told).toEqual([]);
  },
);

test.each([
  { name: 'was never sent before', isUnsent: true, isRefused: false, told: [] },
  { name: 'is refused, though heard before', isUnsent: false, isRefused: true, told: ['Payment not confirmed'] },
])('a start that is sent again may go through, and is not said to have begun nothing: it $name', async (given) => {
  const { isUnsent, isRefused, told } = given;
  const time = new ScriptedTime();
  const service = new ScriptedPayments({ fates: ['paid'], hearsOnly: true }, () => time.now);
  const phone = new ScriptedPhone({ time, service, disk: new Map(), weather: CALM });
  const visitCheckout = () => phone.openCheckout({ eventId: JAZZ, priceLabel: service.priceLabel(JAZZ) });
  const first = visitCheckout();
  while (isUnsent ? first.checkout.state.getState().step !== 'initiating' : service.payments.length === 0) {
    act(first, 'ecocash');
    await time.step();
  }
  leave(first.checkout);

  const replay = readMeetPayment({ status: 'created', retry_same_request_allowed: true });
  jest.spyOn(service, 'reconcile').mockReturnValueOnce(replay);
  if (isRefused) {
    jest.spyOn(service, 'initiate').mockImplementationOnce(() => {
      throw new MeetApiError('Please wait.', 429);
    });
  }
  const second = visitCheckout();
  while (second.checkout.memory.replays === 0) await time.step();
  leave(second.checkout);
  while (await time.step());
  expect(phone.told).toEqual(told);

  const last = visitCheckout();
  while (last.checkout.state.getState().step !== 'confirmed') await time.step();
  expectTruth({ service, step: 'confirmed' });
});

test('who has paid sees what they paid, although the price has risen since', async () => {
  const { time, first, open } = await beginPayment('ecocash', (sent) => sent > 0);
  leave(first.checkout);
  const { state } = open('USD 9.00').checkout;
  while (await time.step());
  expect(state.getState()).toMatchObject({ step: 'confirmed', priceLabel: 'USD 5.00' });
});

test('a payment whose record can not be read at first is found by it all the same', async () => {
  const { time, service, first, open } = await beginPayment('ecocash', (sent) => sent > 0, { hearsOnly: true });
  leave(first.checkout);
  service.recover = () => readMeetPayment({ found: true, reconciliation_required: true });
  let calls = 0;
  const weather: Weather = {
    ...CALM,
    store() {
      calls += 1;
      return { ms: 5, fails: calls === 1 };
    },
  };
  const { state } = open(undefined, weather).checkout;
  for (let moment = 0; moment < 100; moment += 1) await time.step();
  expect(state.getState().step).toBe('confirmed');
});

test('a payment page that could not open is asked for until the member tries again', async () => {
  const { time, first } = await beginPayment('web', (sent) => sent > 0);
  const { checkout } = first;
  const shown = () => {
    const { step, message } = checkout.state.getState();
    return [step, message];
  };
  checkout.openPage = () => Promise.reject(new Error('No browser.'));
  while (!checkout.state.getState().message.includes('Tap Resume secure checkout')) await time.step();
  const asked = shown();
  const { now } = time;
  while (time.now < now + 15_000) await time.step();
  expect(shown()).toEqual(asked);
  checkout.openPage = () => time.rest(1000);
  void openPage(checkout);
  expect(shown()).toEqual(['awaiting_web_payment', 'Finish in Paynow.']);
  while (await time.step());
  expect(shown()[0]).toBe('confirmed');
});

test.each([
  {
    name: 'whose place was given up since confirms nothing',
    hoursLater: 1,
    status: 'refunded',
    step: 'refresh_required',
  },
  {
    name: 'whose place was given up since, with its money still to come, confirms nothing',
    hoursLater: 1,
    status: 'refund_required',
    step: 'refresh_required',
  },
  {
    name: 'that ends now is confirmed, although the event still tells of an earlier place',
    hoursLater: 0,
    status: 'refunded',
    step: 'confirmed',
  },
])('a payment $name', async ({ hoursLater, status, step }) => {
  const { time, service, disk, first, open } = await beginPayment('ecocash', (sent) => sent > 0);
  leave(first.checkout);
  time.now += hoursLater * 3_600_000;
  service.event = (id) => ({ id, title: 'Jazz', registration: { status } }) as MeetEvent;
  const { state } = open().checkout;
  while (await time.step());
  expect([state.getState().step, disk.size]).toEqual([step, 0]);
});

test.each([
  { name: 'as it was stored', host: 'pay.gateway.test', opened: 1 },
  { name: 'not where a changed record leads', host: 'pay.elsewhere.test', opened: 0 },
])('the payment page of an earlier visit opens, $name', async ({ host, opened }) => {
  const { time, disk, open } = await beginPayment('web', (_sent, stored) => stored.includes('/page/'));
  for (const [key, text] of disk) disk.set(key, text.replaceAll('pay.gateway.test', host));

  const again = open().checkout;
  const pages: string[] = [];
  again.openPage = async (url) => void pages.push(url);
  // Before the service is heard, which would tell the address anew.
  while (again.memory.record === null) await time.step();
  await openPage(again);
  expect(pages).toHaveLength(opened);
});

/** After so many moments the network and the phone are well again. */
const STORM_ENDS = 150;

test('nor in a storm: killed, left and reopened, for two events at once, with a slow store and lost answers', async () => {
  for (let seed = 1; seed <= 500; seed += 1) {
    const roll = dice(seed);
    const happens = (chance: number) => roll() < chance;
    let moment = 0;
    const isStorm = () => moment < STORM_ENDS;
    const weather: Weather = {
      trip: () => {
        if (!isStorm()) return CALM.trip();
        const lost = (['request', 'answer', 'line'] as const).find(() => happens(0.1));
        const held = happens(0.2) ? roll() * 20_000 : 0;
        return { held, there: roll() ** 3 * 29_000, back: roll() ** 3 * 29_000, lost };
      },
      store: () => (isStorm() ? { ms: roll() ** 3 * 4000, fails: happens(0.08) } : CALM.store()),
    };
    const disturb: Plan['disturb'] = (phone, checkouts) => {
      moment += 1;
      if (!isStorm()) return;
      const any = checkouts[Math.floor(roll() * checkouts.length)]?.checkout;
      if (happens(0.03)) phone.kill();
      if (any && happens(0.05)) open(any);
      if (any && happens(0.05)) void openPage(any);
      if (checkouts.length < 2 && happens(0.05)) {
        checkouts.push(phone.openCheckout({ eventId: SALSA, priceLabel: 'USD 8.00' }));
      }
    };
    const script = scripts[names[seed % names.length] ?? ''] as Script;
    try {
      expectTruth(await visit({ script, method: happens(0.5) ? 'ecocash' : 'web', weather, disturb }));
    } catch (error) {
      throw new Error(`Seed ${seed}, ${names[seed % names.length]}: ${error}`);
    }
  }
}, 120_000);
