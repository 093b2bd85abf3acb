import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { secureStore } from '../../device/secureStore';
import { inTurn } from '../../services/inTurn';
import { isJsonRecord, parseJsonRecord } from '../../services/jsonRecord';
import { toAccountKey } from '../../services/session/authScope';

/** What is paid, as it was asked of the service or as it is known now. */
export interface PaymentTerms {
  paymentType?: string;
  eventId?: number;
  method?: string;
  phone?: string;
  /** In dollars. */
  amount?: number;
  /** The service knows this payment by its reference alone, not by the record's token. */
  reconcileReferenceOnly?: boolean;
}

/** The account's one payment that isn't settled. It lies on the phone before the service hears of the payment. */
export interface PaymentRecord {
  version: 2;
  ownerKey: string;
  /** Names the payment to the service, however often its start is asked for. */
  recoveryToken: string;
  /** "PRE_INIT" until the service has answered the start. */
  phase: 'PRE_INIT' | 'POLLING' | 'RECONCILING';
  mode: 'POLLING' | 'RECONCILING';
  /** In milliseconds, as the phone's clock had it. */
  startedAt: number;
  nextReconcileAt?: number | null;
  reference?: string | null;
  pollUrl?: string | null;
  redirectUrl?: string | null;
  redirectPresented?: boolean;
  /** Exactly what was sent; it never changes. */
  requestMetadata: PaymentTerms & { amount: number };
  metadata?: PaymentTerms;
}

type Check = (value: unknown) => boolean;

const isNumber: Check = Number.isFinite;
const isAmount: Check = (value) => isNumber(value) && (value as number) > 0;
const isEventId: Check = (value) => Number.isInteger(value) && (value as number) > 0;
const isFlag: Check = (value) => typeof value === 'boolean';
const isOneOf =
  (...values: unknown[]): Check =>
  (value) =>
    values.includes(value);
const isText =
  (longest: number): Check =>
  (value) =>
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they hide what an address or a number really says.
    typeof value === 'string' && value.length <= longest && !/[\u0000-\u001f]/.test(value);
const optional =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value);
const nullable = (check: Check): Check => optional((value) => value === null || check(value));

const fits =
  (checks: Readonly<Record<string, Check>>): Check =>
  (value) =>
    isJsonRecord(value) && Object.entries(checks).every(([name, check]) => check(value[name]));

const TERMS = {
  paymentType: optional(isText(64)),
  eventId: optional(isEventId),
  method: optional(isText(32)),
  phone: optional(isText(32)),
  amount: optional(isAmount),
  reconcileReferenceOnly: optional(isFlag),
};

const isPaymentRecord = fits({
  version: isOneOf(2),
  ownerKey: (value) => typeof value === 'string' && toAccountKey(value) !== '',
  recoveryToken: (value) => typeof value === 'string' && /^[\w-]{20,128}$/.test(value),
  phase: isOneOf('PRE_INIT', 'POLLING', 'RECONCILING'),
  mode: isOneOf('POLLING', 'RECONCILING'),
  startedAt: isAmount,
  nextReconcileAt: nullable(isNumber),
  reference: nullable(isText(128)),
  pollUrl: nullable(isText(2048)),
  redirectUrl: nullable(isText(2048)),
  redirectPresented: optional(isFlag),
  requestMetadata: fits({ ...TERMS, amount: isAmount }),
  metadata: optional(fits(TERMS)),
}) as (value: unknown) => value is PaymentRecord;

const isRecordOf = (value: unknown, ownerKey: string): value is PaymentRecord =>
  isPaymentRecord(value) && toAccountKey(value.ownerKey) === toAccountKey(ownerKey);

const REQUEST_FIELDS = ['paymentType', 'eventId', 'method', 'phone', 'amount'] as const;

const isSamePayment = (stored: PaymentRecord, record: PaymentRecord): boolean =>
  stored.recoveryToken === record.recoveryToken &&
  REQUEST_FIELDS.every((field) => stored.requestMetadata[field] === record.requestMetadata[field]);

/** What the phone's secure store takes. */
const MAX_BYTES = 2048;

const utf8 = (text: string): Uint8Array => new TextEncoder().encode(text);

const storageKey = (ownerKey: string): string =>
  `livoza.paynow.recovery.v2.${bytesToHex(sha256(utf8(toAccountKey(ownerKey))))}`;

function toStoredText(record: PaymentRecord): string {
  if (!isPaymentRecord(record)) throw new Error('Payment recovery could not be prepared for this account.');
  const text = JSON.stringify({ ...record, ownerKey: toAccountKey(record.ownerKey) });
  if (utf8(text).length > MAX_BYTES) throw new Error('Payment recovery storage is too large to save securely.');
  return text;
}

export interface PaymentRecords {
  /** As all changes asked for so far have left it. Null also when what lies there is damaged. */
  read(ownerKey: string): Promise<PaymentRecord | null>;
  /** Resolves once the record is safe. Rejects while anything else lies in its place, also something unreadable. */
  create(record: PaymentRecord): Promise<void>;
  /** A later state of the same payment; one that was removed stays removed. */
  update(record: PaymentRecord): Promise<void>;
  remove(record: PaymentRecord): Promise<void>;
  /** Follows a member whose account key has changed. What lies under the new one stays. */
  move(oldKey: string, newKey: string): Promise<void>;
  /** Deletes the record of an account that is no more, whatever it holds. */
  forget(ownerKey: string): Promise<void>;
}

export function createPaymentRecords(
  store: Pick<typeof secureStore, 'getItem' | 'keepItems' | 'deleteItem'>,
): PaymentRecords {
  const inItsTurn = <Result>(work: () => Promise<Result>): Promise<Result> => inTurn(store, work);

  async function keep(key: string, text: string): Promise<void> {
    await store.keepItems([[key, text]]).catch(() => {
      throw new Error('Payment recovery storage could not be verified.');
    });
  }

  async function readNow(ownerKey: string): Promise<PaymentRecord | null> {
    if (!toAccountKey(ownerKey)) return null;
    const record = parseJsonRecord((await store.getItem(storageKey(ownerKey))) ?? '');
    return isRecordOf(record, ownerKey) ? record : null;
  }

  return {
    read: (ownerKey) => inItsTurn(() => readNow(ownerKey)),
    create: (record) =>
      inItsTurn(async () => {
        const text = toStoredText(record);
        const key = storageKey(record.ownerKey);
        if ((await store.getItem(key)) !== null) {
          throw new Error('Another Paynow payment is already being checked for this account.');
        }
        try {
          await keep(key, text);
        } catch (error) {
          // The phone's store can go on showing what the disk refused.
          await store.deleteItem(key).catch(() => {});
          throw error;
        }
      }),
    update: (record) =>
      inItsTurn(async () => {
        const stored = await readNow(record.ownerKey);
        if (stored && isSamePayment(stored, record)) await keep(storageKey(record.ownerKey), toStoredText(record));
      }),
    remove: (record) =>
      inItsTurn(async () => {
        const stored = await readNow(record.ownerKey);
        if (stored?.recoveryToken === record.recoveryToken) await store.deleteItem(storageKey(record.ownerKey));
      }),
    move: (oldKey, newKey) =>
      inItsTurn(async () => {
        const record = await readNow(oldKey);
        if (!record || storageKey(oldKey) === storageKey(newKey)) return;
        if ((await store.getItem(storageKey(newKey))) === null) {
          await keep(storageKey(newKey), toStoredText({ ...record, ownerKey: newKey }));
        }
        // Also where an earlier move was cut off.
        const moved = await readNow(newKey);
        if (moved?.recoveryToken === record.recoveryToken) await store.deleteItem(storageKey(oldKey));
      }),
    forget: (ownerKey) => inItsTurn(() => store.deleteItem(storageKey(ownerKey))),
  };
}

/** Checkouts of several events share the record. */
export const paymentRecords = createPaymentRecords(secureStore);
