/** The local service of this repository, as an Android emulator reaches it. */
export const DEFAULT_SERVICE_ORIGIN = 'https://10.0.2.2:4343';
