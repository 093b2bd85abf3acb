import { randomBytes } from 'node:crypto';
import { Refusal } from './http';
import type { Job, World } from './world';

/** Short enough for a test, long enough that the app has to ask twice. */
const JOB_MS = 1200;

/** Work that goes on after the answer, such as comparing faces. */
export function startJob(world: World, finish: Job['finish']): Job {
  const job: Job = {
    id: world.nextId(),
    token: randomBytes(16).toString('hex'),
    readyAt: Date.now() + JOB_MS,
    finish,
  };
  world.jobs.push(job);
  return job;
}

const isReady = (world: World, job: Job): boolean => job.readyAt <= Date.now() && world.checks.selfie !== 'held';

/** Stops a selfie that a test wants to fail. */
export function refuseFailedSelfie(world: World): void {
  if (world.checks.selfie === 'failed') throw new Refusal(400, world.checks.selfieError);
}

type JobOutcome =
  | { status: 'processing' }
  | { status: 'completed'; result: Record<string, unknown> }
  | { status: 'failed'; error: string };

/** How far a job is; a refusal of its work is its error. */
export function jobOutcome(world: World, job: Job): JobOutcome {
  if (!isReady(world, job)) return { status: 'processing' };
  try {
    const result = job.finish();
    job.finish = () => result;
    return { status: 'completed', result };
  } catch (error) {
    if (error instanceof Refusal) return { status: 'failed', error: error.message };
    throw error;
  }
}
