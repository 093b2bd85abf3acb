import { whileSameMember } from './session/sameMember';

interface SharedLoad {
  isRunning: boolean;
  /** Joins the one that runs. */
  load: () => Promise<void>;
  hasFailed: () => boolean;
}

/**
 * The member asks for a load that runs by itself as well. One that ran already may have begun without network: when it
 * fails, the member's own try is yet to come.
 */
export async function tryAnew({ isRunning, load, hasFailed }: SharedLoad): Promise<void> {
  const isSame = whileSameMember();
  await load();
  if (isRunning && hasFailed() && isSame()) await load();
}
