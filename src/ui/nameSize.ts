/** So many letters fit on one line of the narrowest phone. */
const FITTING_LETTERS = 22;
const SMALLEST = 0.6;

interface NameSize {
  fontSize: number;
  lineHeight: number;
}

/** A longer name is written smaller, and then on two lines. */
export function nameSize({ length }: string, { fontSize, lineHeight }: NameSize): NameSize {
  const scale = Math.max(SMALLEST, Math.min(1, FITTING_LETTERS / length));
  return { fontSize: Math.round(fontSize * scale), lineHeight: Math.round(lineHeight * scale) };
}
