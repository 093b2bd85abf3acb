import { getInstallReferrer } from '../device/appFacts';
import { keyValueStore } from '../device/keyValueStore';
import { normalizeReferralCode, referralCodeFromInstallReferrer, referralCodeFromUrl } from './referralRules';

/** The one code that waits for a sign-up to carry it to the service. */
const CODE_KEY = 'livoza_pending_referral_code';
const REFERRER_CHECKED_KEY = 'livoza_install_referrer_checked';

export async function storePendingReferralCode(given: unknown): Promise<string | null> {
  const code = normalizeReferralCode(given);
  if (code) await keyValueStore.setItem(CODE_KEY, code);
  return code;
}

export const getPendingReferralCode = async (): Promise<string | null> =>
  normalizeReferralCode(await keyValueStore.getItem(CODE_KEY));

export const clearPendingReferralCode = (): Promise<void> => keyValueStore.removeItem(CODE_KEY);

/** The first invitation counts: a code that waits already stays. Gives the one that waits now. */
async function capture(code: string | null): Promise<string | null> {
  return code && ((await getPendingReferralCode().catch(() => null)) ?? (await storePendingReferralCode(code)));
}

/** Null when the link carries no code. */
export const capturePendingReferralCodeFromUrl = (url: string | null | undefined): Promise<string | null> =>
  capture(referralCodeFromUrl(url));

/** Null when the store's note was read before, or carries no code. */
export async function captureInstallReferrerOnce(): Promise<string | null> {
  if (await keyValueStore.getItem(REFERRER_CHECKED_KEY)) return null;
  const code = await capture(referralCodeFromInstallReferrer(await getInstallReferrer()));
  // Last, so that an app that is closed in between reads the note again.
  await keyValueStore.setItem(REFERRER_CHECKED_KEY, '1');
  return code;
}

/** The invite codes of a sign-up form. */
interface InviteCodes {
  typed: string;
  /** The code that waited before the member typed one. */
  fromLink: string | null;
}

/** Offers the invite code of a sign-up: what the member typed goes before the link's. */
export async function offerInviteCode({ typed, fromLink }: InviteCodes): Promise<void> {
  const code = normalizeReferralCode(typed) ?? fromLink;
  await (code ? storePendingReferralCode(code) : clearPendingReferralCode()).catch(() => {});
}

export const isReferralCodeRefusal = (message: string): boolean => message.toLowerCase().includes('referral code');

/** Takes back a code that the service refused, and gives what to tell the member. */
export async function withdrawInviteCode({ typed, fromLink }: InviteCodes): Promise<string> {
  const wasTyped = normalizeReferralCode(typed) !== null;
  await offerInviteCode({ typed: '', fromLink: wasTyped ? fromLink : null });
  return wasTyped
    ? "That invite code isn't valid, so we removed it. Try again, or re-enter the correct code."
    : "Your invite link's code isn't valid, so we removed it. You can sign up without one.";
}
