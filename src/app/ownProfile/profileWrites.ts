import { inTurn } from '../../services/inTurn';
import type { UserProfile } from '../../services/profileRecords';
import type { ProfileAccountScope } from '../../services/session/authScope';
import {
  captureProfileScope,
  commitProfile,
  isProfileScopeCurrent,
  isProfileScopeStillCurrent,
  type ProfileSaveOptions,
  profileToChange,
} from './profileCommit';
import { changedFields, keepUnsent, markSent, markUnsent, pickFields } from './unsentAnswers';

type ProfileField = keyof UserProfile;

/** A change that the phone shows and the service hasn't judged yet. */
export interface ProfileWrite {
  changes: Partial<UserProfile>;
}

/** Something that the service was asked, or told, about the profile. */
export interface ProfileQuestion {
  scope: ProfileAccountScope;
  /** The profile as the service has it once it accepts what it is told. */
  profile: UserProfile;
  write: ProfileWrite | undefined;
  /** Fields that the question itself may change at the service. */
  told: readonly ProfileField[];
  askedAt: number;
}

interface Ledger {
  scope: ProfileAccountScope;
  /** The profile without the writes. */
  settled: UserProfile;
  /** The writes laid over it, oldest first. */
  shown: UserProfile;
  writes: Set<ProfileWrite>;
  /** One of them that nobody sends yet: a save of the same fields takes its place. */
  waiting: ProfileWrite | null;
  telling: Set<ProfileQuestion>;
  /** When a field last changed here or was told: what was asked before can't know of it. */
  changedAt: Map<ProfileField, number>;
  /** When the service was last told anything. */
  toldAt: number;
}

let ledger: Ledger | null = null;
let clock = 0;

function stamp({ changedAt }: Ledger, fields: readonly ProfileField[]): void {
  clock += 1;
  for (const field of fields) changedAt.set(field, clock);
}

/** Takes in what was committed past the ledger, such as a photo's new address: it holds, whatever becomes of a write. */
function takeOtherChanges(opened: Ledger): void {
  const latest = profileToChange();
  const changed = changedFields(opened.shown, latest);
  if (changed.length === 0) return;
  const released = opened.shown.unsent?.filter((field) => !latest.unsent?.includes(field)) ?? [];
  stamp(opened, [...changed, ...released]);
  opened.settled = { ...opened.settled, ...pickFields(latest, changed) };
  for (const { changes } of opened.writes) for (const field of changed) delete changes[field];
  opened.shown = latest;
}

/** Gives the account's ledger. That of one who signed out is never kept: it ends with whoever still holds it. */
function openLedger(scope: ProfileAccountScope): Ledger {
  const isOpen = ledger?.scope.accountKey === scope.accountKey && ledger.scope.authGeneration === scope.authGeneration;
  if (ledger && isOpen) {
    if (isProfileScopeCurrent(scope)) takeOtherChanges(ledger);
    return ledger;
  }
  const latest = profileToChange();
  const opened: Ledger = {
    scope,
    settled: latest,
    shown: latest,
    writes: new Set(),
    waiting: null,
    telling: new Set(),
    changedAt: new Map(),
    toldAt: 0,
  };
  if (isProfileScopeCurrent(scope)) ledger = opened;
  return opened;
}

function show(opened: Ledger, options?: ProfileSaveOptions): Promise<boolean> {
  const changes: Partial<UserProfile> = Object.assign({}, ...[...opened.writes].map((write) => write.changes));
  opened.shown = markUnsent({ ...opened.settled, ...changes }, Object.keys(changes) as ProfileField[]);
  return commitProfile(opened.shown, options, opened.scope);
}

/** What became of a change on the phone. On a full disk it can still reach the service. */
export type ProfileStorage = Promise<'stored' | 'not stored' | 'gone'>;

/** Shows a change at once. */
export function beginProfileWrite(
  scope: ProfileAccountScope,
  changes: Partial<UserProfile>,
  options?: ProfileSaveOptions,
): { write: ProfileWrite; stored: ProfileStorage } {
  const opened = openLedger(scope);
  const write = { changes: { ...changes } };
  for (const field of Object.keys(changes) as ProfileField[]) delete opened.waiting?.changes[field];
  opened.writes.add(write);
  const stored = show(opened, options).then(
    (isCurrent) => (isCurrent ? ('stored' as const) : ('gone' as const)),
    () => 'not stored' as const,
  );
  return { write, stored };
}

/**
 * Shows and stores what an editor will save in a moment: after a crash it is told with the whole profile. Each call
 * takes the place of the one before.
 */
export function keepForSave(scope: ProfileAccountScope, changes: Partial<UserProfile>): Promise<boolean> {
  const opened = openLedger(scope);
  const before = opened.waiting?.changes ?? {};
  if (changedFields(before, changes).length === 0) return Promise.resolve(true);
  if (opened.waiting) opened.writes.delete(opened.waiting);
  opened.waiting = { changes: { ...changes } };
  opened.writes.add(opened.waiting);
  return show(opened);
}

/** Takes a refused change back; what was changed again since stays. */
export function commitRefusal(
  write: ProfileWrite,
  scope: ProfileAccountScope,
  options?: ProfileSaveOptions,
): Promise<boolean> {
  const opened = openLedger(scope);
  opened.writes.delete(write);
  return show(opened, options);
}

/** Keeps a change that nobody heard; it is told with the whole profile as soon as the service can be reached. */
export function commitUnheard(
  write: ProfileWrite,
  scope: ProfileAccountScope,
  options?: ProfileSaveOptions,
): Promise<boolean> {
  const opened = openLedger(scope);
  opened.writes.delete(write);
  opened.settled = markUnsent({ ...opened.settled, ...write.changes }, Object.keys(write.changes) as ProfileField[]);
  return show(opened, options);
}

/** Whole profiles go to the service one after another: an older one that arrived last would undo the newer. */
export const inProfileTurn = <Result>(scope: ProfileAccountScope, send: () => Promise<Result>): Promise<Result> =>
  inTurn(`profile ${scope.authGeneration} ${scope.accountKey}`, send);

/** Must be called before the request. Leaves out what other writes change, so that a refusal means this one alone. */
export function askAboutProfile(
  scope: ProfileAccountScope,
  { told = [], write }: { told?: readonly ProfileField[]; write?: ProfileWrite } = {},
): ProfileQuestion {
  const { settled } = openLedger(scope);
  clock += 1;
  return { scope, told, write, askedAt: clock, profile: { ...settled, ...write?.changes } };
}

/** Whether its answer can still tell everything: nobody has told the service anything since. */
export const isQuestionNewest = ({ scope, askedAt }: ProfileQuestion): boolean =>
  isProfileScopeCurrent(scope) && openLedger(scope).toldAt <= askedAt;

/** Folds the service's answer into the profile, but for fields of which it can't know the newest. */
export function commitAnswer(
  question: ProfileQuestion,
  fold: (profile: UserProfile) => UserProfile,
  options?: ProfileSaveOptions,
): Promise<boolean> {
  const { scope, write, told, askedAt } = question;
  const opened = openLedger(scope);
  const others = [...opened.telling].filter((other) => other !== question);
  const undecided = new Set(others.flatMap((other) => other.told));
  const isDecided = (field: ProfileField) =>
    field === 'unsent' || (!undecided.has(field) && (opened.changedAt.get(field) ?? 0) <= askedAt);

  if (write) opened.writes.delete(write);
  const accepted = markSent({ ...opened.settled, ...write?.changes }, told.filter(isDecided));
  const folded = fold(accepted);
  // The fold may give up an answer for the service's.
  const givenUp = accepted.unsent?.filter((field) => !folded.unsent?.includes(field)) ?? [];
  const answered = keepUnsent(markSent(accepted, givenUp), folded);
  const news = changedFields(accepted, answered).filter((field) => isDecided(field) || givenUp.includes(field));
  opened.settled = { ...accepted, ...pickFields(answered, news) };
  if (told.length > 0) stamp(opened, [...told, ...news]);
  // What a full disk doesn't take, the service tells again.
  return show(opened, options).catch(() => isProfileScopeCurrent(scope));
}

/**
 * Tells the service something about the profile and folds its answer in. False when the account went meanwhile, or when
 * `send` gives null. Rejects as `send` does.
 */
export async function tellAboutProfile(
  scope: ProfileAccountScope,
  about: { told: readonly ProfileField[]; write?: ProfileWrite; options?: ProfileSaveOptions },
  send: (profile: UserProfile) => Promise<((profile: UserProfile) => UserProfile) | null>,
): Promise<boolean> {
  const opened = openLedger(scope);
  const question = askAboutProfile(scope, about);
  opened.telling.add(question);
  try {
    const fold = await send(question.profile);
    if (!fold || !(await isProfileScopeStillCurrent(scope))) return false;
    return await commitAnswer(question, fold, about.options);
  } finally {
    opened.telling.delete(question);
    // Refused or unheard, it may have arrived all the same.
    stamp(opened, about.told);
    opened.toldAt = clock;
  }
}

/** Answers that wait for the service although no save is on its way, as after a killed app. */
export function hasForgottenAnswers(): boolean {
  const scope = captureProfileScope();
  return scope !== null && Boolean(openLedger(scope).settled.unsent?.length);
}
