/**
 * Holds the upper limit for the length of a first name.
 */
export const FIRST_NAME_MAX_LENGTH = 30;
