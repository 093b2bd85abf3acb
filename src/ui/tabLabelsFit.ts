const LABEL_MARGIN = 10 + 4;

/** Null while some label is still unmeasured. */
export function tabLabelsFit(widths: readonly (number | undefined)[], barWidth: number): boolean | null {
  const share = barWidth / widths.length - LABEL_MARGIN;
  if (widths.includes(undefined)) return null;
  return widths.every((width = 0) => width <= share);
}
