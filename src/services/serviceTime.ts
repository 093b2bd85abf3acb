const ZONE = /(Z|[+-]\d{2}:\d{2})$/i;
const ISO_TIME = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:\d{2})$/;

export type ServiceTime = string | null | undefined;

/** Reads a time of the service; one without a zone is UTC. Null when there is none or it can't be read. */
export function readServiceTime(text: ServiceTime): Date | null {
  if (!text?.trim()) return null;
  const joined = text.trim().replace(' ', 'T').toUpperCase();
  const zoned = ZONE.test(joined) ? joined : `${joined}Z`;
  // Engines differ in what else they take for a date, and in how many decimals of a second they read.
  if (!ISO_TIME.test(zoned)) return null;
  const time = new Date(zoned.replace(/(\.\d{3})\d+/, '$1'));
  return Number.isNaN(time.getTime()) ? null : time;
}
