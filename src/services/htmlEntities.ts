/**
 * Decodes numeric entities and a short list of named ones, pass after pass, until a pass changes
 * nothing or maxPasses is used up.
 */
const NAMED: ReadonlyMap<string, string> = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', ' '],
  ['hellip', '…'],
]);

const ENTITY = /&(#x?[0-9a-f]+|[a-z]+);/gi;
const MAX_CODE_POINT = 0x10ffff;

/** The service escapes texts, some of them several times. Every profile text passes here before it is drawn. */
export function decodeHtmlEntities(text: string | null | undefined, maxPasses = 20): string {
  let decoded = text ?? '';
  for (let pass = 0; pass < maxPasses; pass += 1) {
    // An entity that can't be decoded is put back unchanged, so it never keeps the loop running.
    const next = decoded.replace(ENTITY, (entity, name: string) => decodeEntity(name) ?? entity);
    if (next === decoded) break;
    decoded = next;
  }
  return decoded;
}

function decodeEntity(name: string): string | undefined {
  if (!name.startsWith('#')) return NAMED.get(name.toLowerCase());
  if (name.startsWith('#X')) return undefined;
  // Decimal parsing stops at the first foreign character: #12ab gives 12, while #ab gives NaN,
  // which fails the comparison below.
  const code = name.startsWith('#x') ? Number.parseInt(name.slice(2), 16) : Number.parseInt(name.slice(1), 10);
  return code <= MAX_CODE_POINT ? String.fromCodePoint(code) : undefined;
}
