import { normalizeForPhoneScan } from './phoneScanText';
import { isGapAllowed, type PhoneToken, phoneTokens } from './phoneTokens';

const MIN_DIGITS = 7;
const MAX_DIGITS = 15;
const MAX_TOKENS = 15;

/** Dates, times, places, amounts: numbers that look long enough and are innocent. */
const BENIGN_FORMS = [
  /(?:19|20)[0-9]{2}[-/.](?:0?[1-9]|1[0-2])[-/.](?:0?[1-9]|[12][0-9]|3[01])/,
  /(?:0?[1-9]|[12][0-9]|3[01])[-/.](?:0?[1-9]|1[0-2])[-/.](?:(?:19|20)?[0-9]{2})/,
  /[0-9]{1,2}:[0-9]{2}(?::[0-9]{2})?(?:\s*[-–]\s*[0-9]{1,2}:[0-9]{2})?/,
  // A coordinate pair, parted by a comma or a space among any white space.
  /-?[0-9]{1,3}\.[0-9]{3,}\n*(?:,\s*| \s*(?:,\s*)?)-?[0-9]{1,3}\.[0-9]{3,}/,
  /[0-9]{1,3}(?:\.[0-9]{1,3}){3}/,
  /[0-9]{1,2}\.[0-9]{5,}/,
  /[0-9]{1,3}(?:,[0-9]{3}){2,}/,
  /[0-9]{1,3}(?: [0-9]{3}){3,}/,
  /(?:\$|usd\s*)[0-9]+(?:[ ,][0-9]{3})*(?:\.[0-9]+)?/,
];
const anyOf = (patterns: readonly RegExp[]) => patterns.map(({ source }) => source).join('|');

const BENIGN = new RegExp(`(?<![\\w.])(?:${anyOf(BENIGN_FORMS)})(?![0-9]|\\.[0-9])`, 'g');
const GROUPED_THOUSANDS = /^[0-9]{1,3}(?:[ ,][0-9]{3}){2,}$/;
const CURRENCY = /\$|(?<!\w)(?:usd|dollars?|pounds?|euros?|rand)(?!\w)/;

const ZIMBABWE_MOBILE = /^(?:0|(?:00)?2630?)?7[1-8][0-9]{7}$/;
/** Toll-free numbers that end in a word. */
const VANITY = /(?<!\w)(?:\+?1[ .-]*)?\(?8(?:00|33|44|55|66|77|88)\)?[ .-]+[a-z0-9]{7}(?!\w)/g;

/** "whatsapp" in any spacing and the usual spellings. */
const WHATSAPP = /w[\W_]*(?:h[\W_]*)?a[\W_]*t[\W_]*(?:s[\W_]*)?[au][\W_]*p[\W_]*p?|w[\W_]*a/;
const CONTACT_WORDS = /phone|telephone|tel|mobile|cell|call|text|sms|contact|reach|dial|number|digits/;
/** Links that count inside a longer word as well. */
const CONTACT_LINKS = /wa\.me|whatsapp\.com/;
const CONTACT = new RegExp(`(?<!\\w)(?:${anyOf([WHATSAPP, CONTACT_WORDS])})(?!\\w)|${CONTACT_LINKS.source}`, 'g');

const IDENTIFIER_WORDS = [
  /isbn|student\s+id|national\s+id|passport|invoice|order|tracking|account|reference/,
  /high\s+score|version|ip\s+address/,
];
const IDENTIFIER = new RegExp(`(?<!\\w)(?:${anyOf(IDENTIFIER_WORDS)})(?!\\w)`, 'g');

/** One flag for each character that belongs to an innocent number. */
function markProtectedSpans(text: string): Uint8Array {
  const mask = new Uint8Array(text.length);
  for (const { 0: form, index } of text.matchAll(BENIGN)) {
    const end = index + form.length;
    const isMobileInGroups = GROUPED_THOUSANDS.test(form) && ZIMBABWE_MOBILE.test(form.replace(/[ ,]/g, ''));
    const isOpen = isMobileInGroups && !CURRENCY.test(text.slice(Math.max(0, index - 15), end + 15));
    if (!isOpen) mask.fill(1, index, end);
  }
  return mask;
}

const touches = (mask: Uint8Array, start: number, end: number): boolean => mask.subarray(start, end).includes(1);

function hasVanityNumber(text: string, mask: Uint8Array): boolean {
  for (const { 0: number, index } of text.matchAll(VANITY)) {
    if (!touches(mask, index, index + number.length)) return true;
  }
  return false;
}

/** Tokens that may belong to one number: nothing innocent and no other word lies between them. */
function tokenChains(text: string, mask: Uint8Array): PhoneToken[][] {
  let chain: PhoneToken[] = [];
  const chains = [chain];
  let previousEnd = 0;
  for (const token of phoneTokens(text)) {
    const isProtected = touches(mask, token.start, token.end);
    if (isProtected || !isGapAllowed(text.slice(previousEnd, token.start))) {
      chain = [];
      chains.push(chain);
    }
    if (!isProtected) chain.push(token);
    previousEnd = token.end;
  }
  return chains;
}

function lastIndexOf(pattern: RegExp, text: string): number {
  let last = -1;
  for (const { index } of text.matchAll(pattern)) last = index;
  return last;
}

/** What the words in front of a number make of it. */
interface Introduction {
  /** The text right before it names an order, an account or the like. */
  hasIdentifier: boolean;
  contact: 'asked for' | 'ruled out' | 'open';
}

function readIntroduction(text: string, start: number): Introduction {
  const before = text.slice(Math.max(0, start - 120), start);
  const identifier = lastIndexOf(IDENTIFIER, before);
  const contact = lastIndexOf(CONTACT, before);
  return {
    hasIdentifier: lastIndexOf(IDENTIFIER, text.slice(Math.max(0, start - 60), start)) >= 0,
    contact: identifier > contact ? 'ruled out' : contact >= 0 ? 'asked for' : 'open',
  };
}

/** A "+" or "(" in front belongs to the number. */
function candidateStart(text: string, firstDigit: number): number {
  let before = firstDigit - 1;
  while (/\s/.test(text.charAt(before))) before -= 1;
  return /[+(]/.test(text.charAt(before)) ? before : firstDigit;
}

/** Several short groups that end like a phone number and are no list of years. */
function looksGrouped(run: readonly PhoneToken[], digitCount: number): boolean {
  const groups = run.map(({ digits }) => digits);
  return (
    digitCount >= 9 &&
    groups.length >= 3 &&
    (groups.at(-1)?.length ?? 0) >= 3 &&
    groups.every((group) => group.length <= 4) &&
    !groups.every((group) => /^(?:19|20)[0-9]{2}$/.test(group))
  );
}

function isHighConfidence(text: string, run: readonly PhoneToken[], digits: string, words: Introduction): boolean {
  const first = run[0]?.start ?? 0;
  const end = run.at(-1)?.end ?? 0;
  const hasContactContext =
    words.contact === 'asked for' || (words.contact === 'open' && lastIndexOf(CONTACT, text.slice(end, end + 50)) >= 0);
  if (words.hasIdentifier && !hasContactContext) return false;
  if (ZIMBABWE_MOBILE.test(digits)) return true;
  if (digits.startsWith('00') || text.charAt(candidateStart(text, first)) === '+') return digits.length >= 8;
  const spelledDigits = run.reduce((count, token) => count + (token.fromWord ? token.digits.length : 0), 0);
  return hasContactContext || spelledDigits >= 4 || looksGrouped(run, digits.length);
}

/** Grows a run from the first token on, and judges it at each size that a phone number can have. */
function startsPhoneNumber(text: string, tokens: readonly PhoneToken[]): boolean {
  let digits = '';
  let words: Introduction | undefined;
  for (const [index, token] of tokens.entries()) {
    digits += token.digits;
    if (digits.length > MAX_DIGITS) return false;
    if (digits.length < MIN_DIGITS) continue;
    words ??= readIntroduction(text, candidateStart(text, tokens[0]?.start ?? 0));
    if (isHighConfidence(text, tokens.slice(0, index + 1), digits, words)) return true;
  }
  return false;
}

function detectPhoneNumber(text: string): boolean {
  const scanText = normalizeForPhoneScan(text);
  const mask = markProtectedSpans(scanText);
  if (hasVanityNumber(scanText, mask)) return true;
  return tokenChains(scanText, mask).some((chain) =>
    chain.some((_, first) => startsPhoneNumber(scanText, chain.slice(first, first + MAX_TOKENS))),
  );
}

/** Whether a text holds a phone number, also a spelled or disguised one. Dates, prices and order numbers pass. */
export const containsHighConfidencePhoneNumber = (text: unknown): boolean =>
  typeof text === 'string' && text !== '' && detectPhoneNumber(text);

/** The same for every text inside a list or record. */
export function containsHighConfidencePhoneNumberInValue(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return containsHighConfidencePhoneNumber(value);
  return Object.values(value).some(containsHighConfidencePhoneNumberInValue);
}
