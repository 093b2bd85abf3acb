const MOST_NAMED = 4;

/** Why a screen can't show people yet; `purpose` ends the first sentence. */
export function buildMissingProfileBody(missing: readonly string[], purpose: string): string {
  const start = `Profile info not complete. Please go to Profile and update it before ${purpose}.`;
  if (missing.length === 0) return `${start} Some required profile info is missing.`;
  const more = missing.length > MOST_NAMED ? `, +${missing.length - MOST_NAMED} more` : '';
  return `${start} Missing: ${missing.slice(0, MOST_NAMED).join(', ')}${more}.`;
}
