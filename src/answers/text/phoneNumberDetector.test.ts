/*
 * Runs the phone number detector over two tables of texts, one where a number must be found and
 * one that must pass. Each key names a reason and becomes one test over its list. The helpers
 * rewrite one mobile number in other scripts and encodings, so that these cases differ in disguise
 * alone.
 */
import { containsHighConfidencePhoneNumber, containsHighConfidencePhoneNumberInValue } from './phoneNumberDetector';

const MOBILE = '0771234567';
/**
 * Takes the code point of a script's zero and counts up from it: with 0x0660, the digit 7 becomes
 * 0x0667. Some of these lie beyond 16 bits, hence fromCodePoint.
 */
const withDigits = (zero: number) => MOBILE.replace(/[0-9]/g, (digit) => String.fromCodePoint(zero + Number(digit)));
/**
 * Encodes each digit by its character code: '0' is 48, so it becomes &#48;, &#x30; or %30. The
 * &amp; form needs two rounds of decoding.
 */
const references = (format: (code: number) => string) =>
  Array.from(MOBILE, (digit) => format(digit.charCodeAt(0))).join('');

/**
 * Several examples sit right at a limit. 'triple 7, one 234' gives 777, 1 and 234: seven digits,
 * the fewest allowed, four of them from words, the fewest that count without a contact word. In
 * the long 'Order' text the word stands more than 60 characters ahead of the number, too far to
 * name it.
 */
const FOUND: Record<string, string[]> = {
  'a Zimbabwe mobile number in any grouping': [
    'Call me 0771234567',
    MOBILE,
    '772 123 456',
    '07 71 23 45 67',
    '(077) 123-4567',
    '0 771 234 567',
    '263771234567',
    '+263 77 123 4567',
    '771,234,567',
  ],
  'spelled digits': [
    'zero seven seven one two three four five six seven',
    'zerosevenseven one two three four',
    'double seven one two three four five',
    'triple 7, one 234',
    'o77l234567',
  ],
  'digits of other scripts and shapes': [
    withDigits(0xff10),
    withDigits(0x0660),
    withDigits(0x09e6),
    withDigits(0x1d7ce),
    withDigits(0x1e950),
    '⓪⑦⑦①②③④⑤⑥⑦',
  ],
  'encoded and invisible characters': [
    references((code) => `&#${code};`),
    references((code) => `&#x${code.toString(16)};`),
    references((code) => `&amp;#${code};`),
    references((code) => `%${code.toString(16)}`),
    '077&nbsp;123&hyphen;4567',
    '077\u200b1234\u00ad567',
    '0\u03047\u0304712345\u033667',
    '\u043e771234567 \u{1f600}',
    '\u{1f600}\u{1f600}\u{1f600} 077 \u{1f600} 1234567',
  ],
  'words around it that ask for contact': [
    'My number is 123 456 7890',
    'call 1234567',
    '1234567 is my number',
    'my account number 1234 5678 90',
    'W.h.a.t.s.a.p.p 1234567',
    'wa.me/1234567',
    'mywhatsapp.com 1234567',
    '0771234567 order',
    `Order ${'placed and paid for a long time ago, '.repeat(2)} ${MOBILE}`,
  ],
  'numbers from abroad': ['+44 20 7946 0958', '+1 234 5678', '00 44 123 4567'],
  'toll-free numbers that end in a word': ['Call 1-800-FLOWERS', '800 flowers', '(800) 5550199'],
  'short groups': ['12 34 56 789', '077 1234567 and 12/05/1998'],
};

/**
 * Many of these are near twins of texts above. '771,234,567' is found as a mobile number, but a
 * currency beside it makes it an amount. 'Invoice' in front outweighs a 'call me' behind the
 * number, while 'order' behind a number changes nothing.
 */
const INNOCENT: Record<string, string[]> = {
  'too few digits, or nothing that speaks for a phone': [
    '',
    'zero seven seven one two three',
    '1234567',
    '1234567 numbers',
    'telegram 1234567',
    'score 1234567890',
    '08001234567',
    '077 and 1234567',
    '2019 2020 2021',
  ],
  'another kind of number is named': [
    'Order 123 456 7890',
    'student id 0771234567',
    'Invoice 0771234567 call me',
    'call me. Invoice 0771234567',
  ],
  'dates, times, places and amounts': [
    'I was born 12/05/1998',
    'call me on 12/05/1998 or 2020-01-15',
    'meet at 10:30-11:45',
    'text me 10:30 – 11:45',
    'Price $1,200,000',
    '192.168.100.200',
    '-17.8252, 31.0335',
    'call -17.8252 31.0335',
    '1,771,234,567',
    '771,234,567 usd',
    '$771,234,567',
    '£771,234,567',
  ],
  'separate values of a record': ['{"a":"077","b":"1234567"}', "['077', '1234567']"],
  'damaged escapes': ['%E0%A4%A', '&#99999999999999999999;&#xd800;&#0;', '\ud83d 077'],
};

describe.each([
  ['finds', FOUND, true],
  ['lets pass', INNOCENT, false],
])('%s', (_, examples, expected) => {
  test.each(Object.entries(examples))('%s', (_reason, texts) => {
    // Collects the misjudged texts, so a failure prints them instead of a bare true or false.
    expect(texts.filter((text) => containsHighConfidencePhoneNumber(text) !== expected)).toEqual([]);
  });
});

test('a list or record holds a number when one of its texts does', () => {
  expect(containsHighConfidencePhoneNumberInValue([{ question: 'Hi', answer: ['x', MOBILE] }])).toBe(true);
  // Each string is judged alone, so 077 and 1234567 don't join up. The last item would be a mobile
  // number as text, but a value of type number isn't scanned.
  expect(containsHighConfidencePhoneNumberInValue([{ question: '077', answer: '1234567' }, null, 771234567])).toBe(
    false,
  );
});
