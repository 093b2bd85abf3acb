import { revertRefusedProfileSave } from '../../profile/profileEditRules';
import type { ProfileAccountScope } from '../../services/authScope';
import { inTurn } from '../../services/inTurn';
import type { UserProfile } from '../../services/profileRecords';
import { commitProfile, isProfileScopeCurrent, type ProfileSaveOptions, profileToChange } from './profileCommit';

/** A change that this phone shows and the service may not have yet. */
export interface ProfileWrite {
  scope: ProfileAccountScope;
  /** The profile as it goes back when the change is refused. */
  base: UserProfile;
  changes: Partial<UserProfile>;
  /** Its request is still to be built. */
  isWaiting?: boolean;
  /** It tells the service of every field, also of those that it doesn't change. */
  isWhole?: boolean;
}

const writes = new Set<ProfileWrite>();

export function beginProfileWrite(write: ProfileWrite): ProfileWrite {
  writes.add(write);
  return write;
}

export const endProfileWrite = (write: ProfileWrite): void => {
  writes.delete(write);
};

/** Writes of an account that signed out end in their own time; they say nothing about the next one's profile. */
const currentWrites = (): ProfileWrite[] => [...writes].filter(({ scope }) => isProfileScopeCurrent(scope));

/** Whole profiles go to the service one after another: an older one that arrived last would undo the newer. */
export const inProfileTurn = <Result>(scope: ProfileAccountScope, send: () => Promise<Result>): Promise<Result> =>
  inTurn(`profile ${scope.authGeneration} ${scope.accountKey}`, send);

/** The profile as it was when the service was asked, and the fields of which its answer can't know. */
export interface AskedProfile {
  profile: UserProfile;
  undecided: ReadonlySet<string>;
}

/** Leaves out what waiting saves changed, so that a refusal means this request and no other. */
export function askAboutProfile(own?: ProfileWrite): AskedProfile {
  const others = currentWrites().filter((write) => write !== own);
  const profile = others
    .filter(({ isWaiting }) => isWaiting)
    .reduceRight((newer, { base, changes }) => revertRefusedProfileSave(newer, base, changes), profileToChange());
  return {
    profile,
    undecided: new Set(others.flatMap(({ base, changes, isWhole }) => Object.keys(isWhole ? base : changes))),
  };
}

/** Takes over what the service answered, but for each field that changed since it was asked. */
function layAnswerOver(latest: UserProfile, asked: AskedProfile, answered: UserProfile): UserProfile {
  const decided = Object.keys({ ...asked.profile, ...answered }).filter((field) => !asked.undecided.has(field));
  const before = Object.fromEntries(decided.map((field) => [field, asked.profile[field as keyof UserProfile]]));
  return revertRefusedProfileSave(latest, answered, before);
}

export function commitAnswer(
  asked: AskedProfile,
  answered: UserProfile,
  scope: ProfileAccountScope,
  options?: ProfileSaveOptions,
): Promise<boolean> {
  for (const write of currentWrites()) {
    // Its own change is not in its base: there the answer holds.
    const undecided = new Set([...asked.undecided].filter((field) => !(field in write.changes)));
    write.base = layAnswerOver(write.base, { ...asked, undecided }, answered);
  }
  return commitProfile(layAnswerOver(profileToChange(), asked, answered), options, scope);
}

/** Undoes a refused write, except for fields that the member has saved again since. */
export function commitRefusal(write: ProfileWrite, options?: ProfileSaveOptions): Promise<boolean> {
  endProfileWrite(write);
  const { scope, base } = write;
  let refused = write.changes;
  for (const later of currentWrites()) {
    later.base = revertRefusedProfileSave(later.base, base, refused);
    refused = Object.fromEntries(Object.entries(refused).filter(([field]) => !(field in later.changes)));
  }
  return commitProfile(revertRefusedProfileSave(profileToChange(), base, refused), options, scope);
}
