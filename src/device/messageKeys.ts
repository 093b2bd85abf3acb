const NONE = {};

/** What the browser's keyboard does with a message; a phone's screen reader offers it as an action. */
export const messageKeys = (_openOptions: () => void): object => NONE;
