/** Whether less time has passed since than that. Since a clock that was set back, nothing can tell: it counts as long ago. */
export const isRecent = (since: number, milliseconds: number): boolean => Math.abs(Date.now() - since) < milliseconds;
