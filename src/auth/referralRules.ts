/** Any text that says something: whether a typed code is good, the service decides. */
export const normalizeReferralCode = (code: unknown): string | null =>
  (typeof code === 'string' && code.trim()) || null;

/** What a code that the member didn't type may look like: anybody can write a link. */
const CARRIED_CODE = /^[A-Za-z0-9._-]{1,64}$/;

const carriedCode = (text: string | null | undefined): string | null => {
  const code = text?.trim() ?? '';
  return CARRIED_CODE.test(code) ? code : null;
};

export function referralCodeFromUrl(url: string | null | undefined): string | null {
  if (!url) return null;
  try {
    return carriedCode(new URL(url).searchParams.get('ref'));
  } catch {
    return null;
  }
}

/** Null for a text with malformed escapes. */
function safeDecode(text: string): string | null {
  try {
    return decodeURIComponent(text.replaceAll('+', ' '));
  } catch {
    return null;
  }
}

/** Reads what the store noted at installation, such as "utm_source=store&ref=AB12"; some stores encode all of it. */
export function referralCodeFromInstallReferrer(referrer: unknown): string | null {
  const text = normalizeReferralCode(referrer) ?? '';
  const pairs = !text.includes('=') && /%3d/i.test(text) ? (safeDecode(text) ?? '') : text;
  for (const pair of pairs.split('&')) {
    const split = pair.indexOf('=');
    if (split < 1 || safeDecode(pair.slice(0, split))?.trim() !== 'ref') continue;
    return carriedCode(safeDecode(pair.slice(split + 1)));
  }
  return null;
}
