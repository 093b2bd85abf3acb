import type { Checkout, CheckoutTools, Ticket } from './checkoutContext';
import { createPaymentRecords } from './paymentRecord';
import type { ScriptedPayments } from './scriptedPayments';
import { createCheckout, open } from './ticketCheckout';

/** Time that stands still until a test moves it on. */
export class ScriptedTime {
  now = 1_700_000_000_000;
  private readonly due: { at: number; work: () => void }[] = [];

  readonly wake = (work: () => void, ms: number): (() => void) => {
    const entry = { at: this.now + ms, work };
    this.due.push(entry);
    return () => {
      const index = this.due.indexOf(entry);
      if (index >= 0) this.due.splice(index, 1);
    };
  };

  readonly rest = (ms: number): Promise<void> => new Promise((resolve) => this.wake(resolve, ms));

  /** Waits until nothing more follows from what has happened. */
  async settle(): Promise<void> {
    for (let turn = 0; turn < 40; turn += 1) await Promise.resolve();
  }

  /** Jumps to whatever comes next; false when nothing does. */
  async step(): Promise<boolean> {
    await this.settle();
    const next = this.due.reduce<(typeof this.due)[number] | null>(
      (first, entry) => (first && first.at <= entry.at ? first : entry),
      null,
    );
    if (!next) return false;
    this.due.splice(this.due.indexOf(next), 1);
    this.now = Math.max(this.now, next.at);
    next.work();
    await this.settle();
    return true;
  }
}

/** How a call fares: how long it travels to and fro, and what gets lost. */
interface Trip {
  /** The time before the request is sent: the sign-in may have to be renewed first. */
  held?: number;
  there: number;
  back: number;
  /** What gets lost. When it is the line, the phone knows at once, and the request still arrives. */
  lost?: 'request' | 'answer' | 'line';
}

export interface Weather {
  trip(): Trip;
  /** How the next call of the secure store fares. */
  store(): { ms: number; fails?: boolean };
}

export const CALM: Weather = { trip: () => ({ there: 100, back: 100 }), store: () => ({ ms: 5 }) };

const GIVES_UP_AFTER_MS = 30_000;
const never = new Promise<never>(() => {});

interface PhoneParts {
  time: ScriptedTime;
  service: ScriptedPayments;
  /** Outlives the app. */
  disk: Map<string, string>;
  weather: Weather;
  /** The app is killed when it passes its so many-th step: before or after any call, or at a timer. */
  diesAt?: number;
}

/** The app, from its start until it is killed. */
export class ScriptedPhone {
  isAlive = true;
  steps = 0;
  private readonly parts: PhoneParts;
  private readonly records: CheckoutTools['records'];
  /** The titles of what the member was told wherever they were. */
  readonly told: string[] = [];
  private readonly startsUnderWay = new Set<string>();
  private readonly refusals: CheckoutTools['refusals'] = new Map();
  private readonly visited = new Set<Checkout>();

  constructor(parts: PhoneParts) {
    this.parts = parts;
    const { disk } = parts;
    this.records = createPaymentRecords({
      getItem: (key) => this.onDisk(() => disk.get(key) ?? null),
      keepItems: (entries) =>
        this.onDisk(() => {
          for (const [key, value] of entries) disk.set(key, value);
        }),
      deleteItem: (key) => this.onDisk(() => void disk.delete(key)),
    });
  }

  kill(): void {
    this.isAlive = false;
  }

  private pass(): boolean {
    this.steps += 1;
    if (this.steps === this.parts.diesAt) this.kill();
    return this.isAlive;
  }

  private async onDisk<Result>(work: () => Result): Promise<Result> {
    if (!this.pass()) return never;
    const { ms, fails } = this.parts.weather.store();
    await this.parts.time.rest(ms);
    // Killed in the middle of a write, either may be true: this one was faster.
    const result = fails ? null : { value: work() };
    if (!this.pass()) return never;
    if (!result) throw new Error('The keystore is locked.');
    return result.value;
  }

  private async call<Result>(answer: () => Result): Promise<Result> {
    if (!this.pass()) return never;
    const { time, weather } = this.parts;
    const { held = 0, there, back, lost } = weather.trip();
    if (held > 0) await time.rest(held);
    if (!this.isAlive) return never;
    const reply = async (): Promise<Result> => {
      if (lost === 'request') return never;
      // Goes on without the phone.
      const arrival = time.rest(there).then(answer);
      if (lost === 'line') {
        arrival.catch(() => {});
        throw new Error('Network request failed');
      }
      const result = await arrival;
      await time.rest(back);
      return lost === 'answer' ? never : result;
    };
    const timeOut = time.rest(GIVES_UP_AFTER_MS).then((): never => {
      throw new Error('The request timed out.');
    });
    try {
      return await Promise.race([reply(), timeOut]);
    } finally {
      if (!this.pass()) await never;
    }
  }

  openCheckout(ticket: Omit<Ticket, 'owner' | 'title'>): ScriptedCheckout {
    const running = new Set<{ kind: 'payments' | 'events' | 'records'; visit: number }>();
    let timers = 0;
    const counted = async <Result>(kind: 'payments' | 'events' | 'records', work: Promise<Result>): Promise<Result> => {
      const entry = { kind, visit: checkout.memory.visit };
      running.add(entry);
      try {
        return await work;
      } finally {
        running.delete(entry);
      }
    };
    const { time, service } = this.parts;
    const { records } = this;
    const checkout: Checkout = createCheckout(
      { ...ticket, title: 'Jazz', owner: 'tendai@livoza.example' },
      {
        clock: {
          now: () => time.now,
          wake: (work, ms) => {
            timers += 1;
            const cancel = time.wake(() => {
              timers -= 1;
              if (this.pass()) work();
            }, ms);
            return () => {
              timers -= 1;
              cancel();
            };
          },
        },
        service: {
          initiateMeetPayment: (id, request) =>
            counted(
              'payments',
              this.call(() => service.initiate(id, request)),
            ),
          reconcileMeetPayment: (reference, token) =>
            counted(
              'payments',
              this.call(() => service.reconcile(reference, token)),
            ),
          verifyMeetPayment: (pollUrl) =>
            counted(
              'payments',
              this.call(() => service.verify(pollUrl)),
            ),
          recoverMeetPayment: (id) =>
            counted(
              'payments',
              this.call(() => service.recover(id)),
            ),
          fetchMeetEvent: (id) =>
            counted(
              'events',
              this.call(() => service.event(id)),
            ),
        },
        records: {
          read: (owner) => counted('records', records.read(owner)),
          create: (record) => counted('records', records.create(record)),
          update: records.update,
          remove: records.remove,
        },
        startsUnderWay: this.startsUnderWay,
        refusals: this.refusals,
        visited: this.visited,
        // Long enough to be settled behind it.
        openPage: () => time.rest(60_000),
        tell: ({ title }) => void this.told.push(title),
        tellEventChange: () => {},
      },
    );
    open(checkout);
    const now = (kind: string) =>
      [...running].filter((one) => one.kind === kind && one.visit === checkout.memory.visit).length;
    return {
      checkout,
      busy: () => ({ timers, payments: now('payments'), events: now('events'), records: now('records') }),
    };
  }
}

export interface ScriptedCheckout {
  checkout: Checkout;
  /** What goes on for the present visit. */
  busy(): { timers: number; payments: number; events: number; records: number };
}
