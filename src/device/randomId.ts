/** No two phones ever make the same one. */
export const randomId = (): string => globalThis.expo.uuidv4();
