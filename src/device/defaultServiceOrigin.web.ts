/** The local service serves the page as well. */
export const DEFAULT_SERVICE_ORIGIN = globalThis.location?.origin ?? 'https://localhost:4343';
