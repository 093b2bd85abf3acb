/**
 * Counts from the page's start, unmoved when the system's clock is set.
 */
export const getSteadyTime = (): number => performance.now();
