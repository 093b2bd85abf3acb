/** Digits as the text has them, in figures or in words. */
export interface PhoneToken {
  start: number;
  end: number;
  digits: string;
  fromWord: boolean;
}

const NUMBER_WORDS: ReadonlyMap<string, string> = new Map([
  ['zero', '0'],
  ['oh', '0'],
  ['one', '1'],
  ['two', '2'],
  ['three', '3'],
  ['four', '4'],
  ['five', '5'],
  ['six', '6'],
  ['seven', '7'],
  ['eight', '8'],
  ['nine', '9'],
]);
const NUMBER_WORD = [...NUMBER_WORDS.keys()].join('|');
const EACH_NUMBER_WORD = new RegExp(NUMBER_WORD, 'g');
const ONLY_NUMBER_WORDS = new RegExp(`^(?:${NUMBER_WORD})+$`);
const REPEATS: ReadonlyMap<string, number> = new Map([
  ['double', 2],
  ['triple', 3],
]);

/** The digits that a run of letters stands for, if any. */
function digitsOfLetters(run: string, besideDigit: boolean): string {
  if (ONLY_NUMBER_WORDS.test(run)) return run.replace(EACH_NUMBER_WORD, (word) => NUMBER_WORDS.get(word) ?? '');
  return besideDigit && /^[oil]+$/.test(run) ? run.replace(/o/g, '0').replace(/[il]/g, '1') : '';
}

/** What may stand inside a number: blanks and signs, but no border between quoted values of a list or record. */
export const isGapAllowed = (gap: string): boolean =>
  !/[^\W_]/.test(gap) && !(/["']/.test(gap) && /[,[\]{}]/.test(gap));

export function phoneTokens(text: string): PhoneToken[] {
  const tokens: PhoneToken[] = [];
  let repeat: { start: number; end: number; times: number } | null = null;
  for (const { 0: run, index: start } of text.matchAll(/[0-9]+|[a-z]+/g)) {
    const end = start + run.length;
    const times = REPEATS.get(run);
    if (times) {
      repeat = { start, end, times };
      continue;
    }
    const inFigures = /^[0-9]/.test(run);
    const besideDigit = /[0-9]/.test(text.charAt(start - 1) + text.charAt(end));
    const digits = inFigures ? run : digitsOfLetters(run, besideDigit);
    if (repeat && digits.length === 1 && isGapAllowed(text.slice(repeat.end, start))) {
      tokens.push({ start: repeat.start, end, digits: digits.repeat(repeat.times), fromWord: true });
    } else if (digits) {
      tokens.push({ start, end, digits, fromWord: !inFigures });
    }
    repeat = null;
  }
  return tokens;
}
