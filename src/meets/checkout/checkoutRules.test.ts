import {
  afterLookUp,
  afterReconciliation,
  amountFromLabel,
  isPaynowPhone,
  normalizePaynowPhone,
} from './checkoutRules';
import { readMeetPayment } from './payment';

test.each([
  ['+263 77 123-4567', '0771234567', true],
  ['263771234567', '0771234567', true],
  ['(077) 123 4567', '0771234567', true],
  ['771234567', '771234567', false],
  ['0241234567', '0241234567', false],
])('%s is called as %s', (typed, phone, isMobile) => {
  expect(normalizePaynowPhone(typed)).toBe(phone);
  expect(isPaynowPhone(phone)).toBe(isMobile);
});

test.each([
  ['USD 1,250.505', 1250.5],
  ['12', 12],
  ['USD 0.00', null],
  ['Price at checkout', null],
])('"%s" is a price of %s', (label, amount) => expect(amountFromLabel(label)).toBe(amount));

test.each([7.5, '7.50'])('who may try again agrees to the price of now: %p', (amount) => {
  expect(afterLookUp(readMeetPayment({ found: true, retry_allowed: true, amount })).quote).toBe(7.5);
});

test('the same start is sent again ever more rarely, and never sooner than the service asks, within reason', () => {
  const waits = (retry_after_seconds: number) =>
    [0, 1, 2, 3, 4].map((replays) => {
      const payment = readMeetPayment({ retry_same_request_allowed: true, retry_after_seconds });
      return afterReconciliation({ payment, paymentType: '', isOwn: true, method: 'ecocash', replays, refusal: '' })
        .next?.seconds;
    });
  expect(waits(0)).toEqual([4, 8, 16, 30, 30]);
  expect(waits(20)).toEqual([20, 20, 20, 30, 30]);
  expect(waits(1e12)).toEqual([120, 120, 120, 120, 120]);
});
