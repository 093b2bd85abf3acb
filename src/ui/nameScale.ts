/** So many letters fit on one line of the narrowest phone. */
const FITTING_LETTERS = 22;
const SMALLEST = 0.6;

/** A longer name is written smaller, and then on two lines. */
export const nameScale = ({ length }: string): number => Math.max(SMALLEST, Math.min(1, FITTING_LETTERS / length));
