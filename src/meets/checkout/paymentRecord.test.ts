import { createHash } from 'node:crypto';
import { createPaymentRecords, type PaymentRecord } from './paymentRecord';

const KEY = `livoza.paynow.recovery.v2.${createHash('sha256').update('tendai@livoza.example').digest('hex')}`;

const payment = (given: Partial<PaymentRecord> = {}): PaymentRecord => ({
  version: 2,
  ownerKey: 'tendai@livoza.example',
  recoveryToken: 'b0daa52ef4014185831fcbbc80b83859',
  phase: 'PRE_INIT',
  mode: 'RECONCILING',
  startedAt: 1,
  requestMetadata: { paymentType: 'event_ticket', eventId: 7, method: 'ecocash', phone: '0771234567', amount: 5 },
  ...given,
});
const other = payment({ recoveryToken: 'ca778b5900f0470081b9eb2377e3fc6a' });

/** A phone whose store holds this text. */
function phoneWith(stored: string | null) {
  const disk = new Map(stored === null ? [] : [[KEY, stored]]);
  const records = createPaymentRecords({
    getItem: async (key) => disk.get(key) ?? null,
    async keepItems(entries) {
      for (const [key, value] of entries) disk.set(key, value);
    },
    async deleteItem(key) {
      disk.delete(key);
    },
  });
  return { disk, records };
}

test.each([
  ['what is no JSON', '{"version":2'],
  ['another version', JSON.stringify({ ...payment(), version: 1 })],
  ['a short token', JSON.stringify(payment({ recoveryToken: 'b0daa52ef4014185831' }))],
  ['no amount', JSON.stringify({ ...payment(), requestMetadata: { eventId: 7 } })],
  ['a line break in a number', JSON.stringify(payment({ requestMetadata: { phone: '077\n1234567', amount: 5 } }))],
  ["another member's record", JSON.stringify(payment({ ownerKey: 'rudo@livoza.example' }))],
])('is not read, and lets no new payment begin: %s', async (_name, stored) => {
  const { disk, records } = phoneWith(stored);
  expect(await records.read('tendai@livoza.example')).toBeNull();
  await expect(records.create(other)).rejects.toThrow('Another Paynow payment is already being checked');
  expect(disk.get(KEY)).toBe(stored);
});

test('changes come in the order in which they were asked for, and bring back nothing that was removed', async () => {
  const { disk, records } = phoneWith(null);
  const asked = [
    records.create(payment()),
    records.create(other).catch(() => 'refused'),
    records.update(payment({ reference: 'MEET-1' })),
    records.remove(other),
  ];
  expect(await Promise.all(asked)).toEqual([undefined, 'refused', undefined, undefined]);
  expect(await records.read(' Tendai@Livoza.example ')).toMatchObject({ reference: 'MEET-1' });
  await Promise.all([records.remove(payment()), records.update(payment())]);
  expect(disk.size).toBe(0);
});

test('a payment goes along to a new address, unless another one is being checked there', async () => {
  const { disk, records } = phoneWith(null);
  await records.create(payment());
  await records.move('tendai@livoza.example', 'Moyo@livoza.example');
  await records.move('moyo@livoza.example', 'Moyo@livoza.example');
  expect(await records.read('moyo@livoza.example')).toEqual(payment({ ownerKey: 'moyo@livoza.example' }));
  expect(disk.size).toBe(1);
  await records.create(other);
  await records.move('moyo@livoza.example', 'tendai@livoza.example');
  expect(await records.read('tendai@livoza.example')).toEqual(other);
  expect(disk.size).toBe(2);
});

test('a record that the secure store has no room for is refused in bytes, not in letters', async () => {
  const { records } = phoneWith(null);
  const room = 2048 - JSON.stringify(payment({ pollUrl: '' })).length;
  await expect(records.create(payment({ pollUrl: 'é'.repeat(room / 2 + 1) }))).rejects.toThrow('too large');
  await records.create(payment({ pollUrl: 'e'.repeat(room) }));
});

test('a payment that a full disk refused is not taken for one under way', async () => {
  const memory = new Map<string, string>();
  const refuse = () => Promise.reject(new Error('No space left on device'));
  const records = createPaymentRecords({
    getItem: async (key) => memory.get(key) ?? null,
    // As on Android: what the disk refused stays in memory.
    keepItems([[key, value] = ['', '']]) {
      memory.set(key, value);
      return refuse();
    },
    deleteItem(key) {
      memory.delete(key);
      return refuse();
    },
  });
  for (const record of [payment(), other]) {
    await expect(records.create(record)).rejects.toThrow('storage could not be verified');
    expect(await records.read(record.ownerKey)).toBeNull();
  }
});
