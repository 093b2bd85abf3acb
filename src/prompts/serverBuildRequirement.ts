import { isJsonRecord } from '../services/jsonRecord';

/** The service wants builds with a lower number to be replaced. */
export interface ServerBuildRequirement {
  below_build: number;
  reason: string | null;
}

const REASON_MAX_LENGTH = 200;

/** Null: nothing is required. Undefined: the reply says nothing about it. */
export function readServerBuildRequirement(reply: unknown): ServerBuildRequirement | null | undefined {
  const requirement = isJsonRecord(reply) ? reply.build_requirement : undefined;
  if (requirement === null) return null;
  if (!isJsonRecord(requirement)) return undefined;
  const { below_build, reason } = requirement;
  if (typeof below_build !== 'number' || !Number.isInteger(below_build) || below_build < 1) return undefined;
  return { below_build, reason: typeof reason === 'string' ? reason.slice(0, REASON_MAX_LENGTH) : null };
}

let latest: ServerBuildRequirement | null | undefined;

/** Takes each reply about the app's updates; one without a word on it changes nothing. */
export function noteServerBuildRequirement(reply: unknown): void {
  const requirement = readServerBuildRequirement(reply);
  if (requirement !== undefined) latest = requirement;
}

/** Undefined until the service has said something. */
export const latestServerBuildRequirement = (): ServerBuildRequirement | null | undefined => latest;
