/**
 * The alphabet that numbers are searched in: printable ASCII without capitals, the line feed and the en dash.
 * Capitals are free for signs, so plain `\w`, `\W` and `\s` hold for every script.
 */
const FOREIGN_WORD_SIGN = 'X';
const FOREIGN_GAP_SIGN = '~';

const ENCODED = /&(?:#(?:[0-9]+|[xX][0-9a-fA-F]+)|[a-zA-Z]+);|(?:%[0-9a-fA-F]{2})+/g;

const NAMED_ENTITIES: ReadonlyMap<string, string> = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', '\u00a0'],
  ['num', '#'],
  ['plus', '+'],
  ['lpar', '('],
  ['rpar', ')'],
  ['period', '.'],
  ['comma', ','],
  ['hyphen', '-'],
  ['dash', '\u2010'],
  ['ndash', '\u2013'],
  ['mdash', '\u2014'],
  ['sol', '/'],
  ['colon', ':'],
]);

function decodeNumericEntity(code: number): string {
  if (code === 0 || code > 0x10ffff || (code >= 0xd800 && code <= 0xdfff)) return '\ufffd';
  if (code >= 128 && code <= 159) return 'x';
  const isControl = code <= 8 || code === 11 || (code >= 14 && code <= 31) || code === 127;
  const isNoCharacter = code >= 0xfdd0 && code <= 0xfdef;
  return isControl || isNoCharacter ? '' : String.fromCodePoint(code);
}

/** An HTML character reference or a run of percent escapes; what can't be decoded stays as written. */
function decodeEncodedRun(run: string): string {
  if (run.startsWith('%')) {
    try {
      return decodeURIComponent(run);
    } catch {
      return run;
    }
  }
  const name = run.slice(1, -1);
  if (!name.startsWith('#')) return NAMED_ENTITIES.get(name) ?? run;
  return decodeNumericEntity(/^#x/i.test(name) ? Number.parseInt(name.slice(2), 16) : Number(name.slice(1)));
}

const CYRILLIC_O = '\u043e';
const GREEK_OMICRON = '\u03bf';

const REMOVABLE = /[\p{Cf}\p{Mn}\p{Me}]/u;
const DECIMAL_DIGIT = /\p{Nd}/u;
const PART_OF_WORD = /[\p{L}\p{N}\p{Mc}]/u;

/** The digits of every script lie side by side, the zero first. */
function decimalDigitValue(character: string): number {
  const codePoint = character.codePointAt(0) ?? 0;
  let value = 0;
  while (value < 9 && DECIMAL_DIGIT.test(String.fromCodePoint(codePoint - value - 1))) value += 1;
  return value;
}

function toSingleUnit(character: string): string {
  if (/[ -~\n–]/.test(character)) return character;
  if (character === CYRILLIC_O || character === GREEK_OMICRON) return 'o';
  if (character === '£' || character === '€') return '$';
  if (/\s/.test(character)) return '\n';
  if (REMOVABLE.test(character)) return '';
  return PART_OF_WORD.test(character) ? FOREIGN_WORD_SIGN : FOREIGN_GAP_SIGN;
}

function foldCharacter(character: string): string {
  if (REMOVABLE.test(character)) return '';
  const folded = character.normalize('NFKD').toLowerCase();
  if (DECIMAL_DIGIT.test(character) && !/^[0-9]$/.test(folded)) return String(decimalDigitValue(character));
  return Array.from(folded, toSingleUnit).join('');
}

/** Remembers each character's plain form: on the phone a Unicode conversion is a slow call to the system. */
const foldedCharacters = new Map<string, string>();

function foldCharacterOnce(character: string): string {
  let folded = foldedCharacters.get(character);
  if (folded === undefined) {
    folded = foldCharacter(character);
    foldedCharacters.set(character, folded);
  }
  return folded;
}

/** Undoes every disguise of single characters. Positions in the result count one code unit for each character. */
export function normalizeForPhoneScan(text: string): string {
  // Twice, because an escaped "&" can hide another reference.
  const decoded = text.replace(ENCODED, decodeEncodedRun).replace(ENCODED, decodeEncodedRun);
  return decoded.toLowerCase().replace(/[^ -~\n]/gu, foldCharacterOnce);
}
