/** An id of a push or a live frame, which may come as a text. */
export function toFiniteNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

export const toNonEmptyString = (value: unknown): string | undefined =>
  (typeof value === 'string' && value.trim()) || undefined;
