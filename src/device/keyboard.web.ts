/** A browser shows no keyboard: whoever is in a field may be writing. */
export const isTyping = (): boolean => document.activeElement?.matches('input, textarea') ?? false;
