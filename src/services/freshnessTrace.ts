/** Follows how fresh the shown data is. Off unless somebody switches it on at the console of a debug session. */
export interface FreshnessTraceEntry {
  domain: string;
  event: string;
  at: string;
  payload: Details;
}

type Details = Readonly<Record<string, unknown>>;

declare global {
  var __LIVOZA_DEBUG_FRESHNESS__: boolean | undefined;
  var __LIVOZA_FRESHNESS_TRACE_BUFFER__: FreshnessTraceEntry[] | undefined;
}

const MAX_ENTRIES = 400;

export const isFreshnessDebugEnabled = (): boolean => globalThis.__LIVOZA_DEBUG_FRESHNESS__ === true;

function getBuffer(): FreshnessTraceEntry[] {
  globalThis.__LIVOZA_FRESHNESS_TRACE_BUFFER__ ??= [];
  return globalThis.__LIVOZA_FRESHNESS_TRACE_BUFFER__;
}

export function traceFreshness(domain: string, event: string, payload: Details = {}): void {
  if (!isFreshnessDebugEnabled()) return;
  const at = new Date().toISOString();
  const buffer = getBuffer();
  buffer.push({ domain, event, at, payload });
  buffer.splice(0, buffer.length - MAX_ENTRIES);
  console.log(`[freshness][${domain}] ${event}`, { at, ...payload });
}

/** Traces the start now, and the end with its duration when the returned function is called. */
export function beginFreshnessMeasure(
  domain: string,
  name: string,
  payload: Details = {},
): (status?: string, details?: Details) => void {
  const startedAt = Date.now();
  traceFreshness(domain, `${name}:start`, payload);
  return (status = 'end', details = {}) =>
    traceFreshness(domain, `${name}:${status}`, { duration_ms: Date.now() - startedAt, ...payload, ...details });
}

export const getFreshnessTraceBuffer = (): FreshnessTraceEntry[] => [...getBuffer()];

export function clearFreshnessTraceBuffer(): void {
  getBuffer().length = 0;
}
