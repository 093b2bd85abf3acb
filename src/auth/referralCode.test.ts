import { steering } from '../device/steering.web';
import {
  captureInstallReferrerOnce,
  capturePendingReferralCodeFromUrl,
  clearPendingReferralCode,
  getPendingReferralCode,
  offerInviteCode,
  storePendingReferralCode,
  withdrawInviteCode,
} from './referralCode';
import { referralCodeFromInstallReferrer } from './referralRules';

beforeEach(() => {
  localStorage.clear();
  steering.installReferrer = null;
});

test.each([
  ['utm_source=store&ref=AB12', 'AB12'],
  ['ref%3DAB12', 'AB12'],
  ['utm_source%3Dstore%26ref%3DAB12', 'AB12'],
  ['=x&ref=AB12', 'AB12'],
  ['ref=+AB12+', 'AB12'],
  ['ref=AB%2012', null],
  ['ref=bad!&ref=AB12', null],
  ['ref=', null],
  ['ref=%E0%A4%A', null],
  [`ref=${'a'.repeat(64)}`, 'a'.repeat(64)],
  [`ref=${'a'.repeat(65)}`, null],
  ['organic', null],
  [' ', null],
  [undefined, null],
])('the store’s note %p carries %p', (referrer, code) => {
  expect(referralCodeFromInstallReferrer(referrer)).toBe(code);
});

test.each([
  ['https://livoza.example/join?ref=%20AB12%20', 'AB12'],
  ['livoza://join?x=1&ref=AB12&ref=CD34', 'AB12'],
  ['livoza://join?ref=', null],
  [`livoza://join?ref=${'a'.repeat(64)}`, 'a'.repeat(64)],
  [`livoza://join?ref=${'a'.repeat(65)}`, null],
  ['livoza://join?ref=AB+12', null],
  ['https://livoza.example/join', null],
  ['no address', null],
  [null, null],
])('the link %p brings %p', async (url, code) => {
  expect([await capturePendingReferralCodeFromUrl(url), await getPendingReferralCode()]).toEqual([code, code]);
});

test('the first invitation counts, and the store’s note is read once it can be read', async () => {
  await expect(captureInstallReferrerOnce()).rejects.toThrow();
  steering.installReferrer = 'ref=STORE';
  await capturePendingReferralCodeFromUrl('livoza://join?ref=LINK');
  expect(await captureInstallReferrerOnce()).toBe('LINK');
  expect(await capturePendingReferralCodeFromUrl('livoza://join?ref=LATER')).toBe('LINK');
  await clearPendingReferralCode();
  expect([await captureInstallReferrerOnce(), await getPendingReferralCode()]).toEqual([null, null]);
});

test.each([
  { name: 'a typed code', codes: { typed: ' TYPED ', fromLink: 'LINK' }, offered: 'TYPED', left: 'LINK' },
  { name: 'the link’s code', codes: { typed: ' ', fromLink: 'LINK' }, offered: 'LINK', left: null },
  { name: 'neither', codes: { typed: '', fromLink: null }, offered: null, left: null },
])('a sign-up form offers $name, and takes it back when it is refused', async ({ codes, offered, left }) => {
  await storePendingReferralCode('CAPTURED WHILE THE FORM WAS OPEN');
  await offerInviteCode(codes);
  expect(await getPendingReferralCode()).toBe(offered);
  expect(await withdrawInviteCode(codes)).toContain('so we removed it');
  expect(await getPendingReferralCode()).toBe(left);
});
