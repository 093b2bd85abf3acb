/** How many letters fit on one line of the narrowest phone, beside the mark of a verified member. */
const FITTING_LETTERS = 19;
/** A name of several words may go on below, so it needs less room than its letters. */
const FITTING_NAME = 22;
const SMALLEST = 0.6;

interface NameSize {
  fontSize: number;
  lineHeight: number;
}

interface NameRoom extends NameSize {
  /** What the name has of such a line. */
  share?: number;
}

/**
 * A longer name is written smaller, and then on two lines; so small that none of its words is broken. On a shorter line it
 * stays on one while it can: the age would stand alone below it.
 */
export function nameSize(name: string, { fontSize, lineHeight, share = 1 }: NameRoom): NameSize {
  const longestWord = Math.max(...name.split(/[\s-]+/).map(({ length }) => length));
  const fitting =
    share < 1
      ? (share * FITTING_LETTERS) / name.length
      : Math.min(FITTING_NAME / name.length, FITTING_LETTERS / longestWord);
  const scale = Math.max(SMALLEST, Math.min(1, fitting));
  return { fontSize: Math.round(fontSize * scale), lineHeight: Math.round(lineHeight * scale) };
}
