const EVERYONE = 'Everyone';

/** What a change of the choice makes of it: "Everyone" stands alone. */
export function chooseDatingPrefs(current: readonly string[], next: readonly string[]): string[] {
  if (next.length < current.length) return [...next];
  if (next.includes(EVERYONE) && !current.includes(EVERYONE)) return [EVERYONE];
  return next.filter((choice) => choice !== EVERYONE);
}
