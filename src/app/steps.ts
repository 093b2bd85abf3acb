/** Ends work that waited too long: its member is gone, or a newer start has taken its place. Nobody is told. */
export class OvertakenError extends Error {}

/** Waits for one step of longer work, and ends the work there when it no longer counts. */
export type Step = <Result>(work: Promise<Result>) => Promise<Result>;

export const stepsWhile =
  (isCurrent: () => boolean | Promise<boolean>): Step =>
  async (work) => {
    const [outcome] = await Promise.allSettled([work]);
    if (!(await isCurrent())) throw new OvertakenError();
    if (outcome.status === 'rejected') throw outcome.reason;
    return outcome.value;
  };
