/** A number that a route, a push or a live frame hands over, which may have come as a text. */
export function toFiniteNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}
