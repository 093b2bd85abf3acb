export const toNonEmptyString = (value: unknown): string | undefined =>
  (typeof value === 'string' && value.trim()) || undefined;
