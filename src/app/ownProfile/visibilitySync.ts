import type { ProfileVisibilityFlag } from '../../answers/answerVisibility';
import {
  mergeServerProfileVisibility,
  PROFILE_VISIBILITY_FLAGS,
  profileVisibilityApiFlag,
} from '../../answers/answerVisibility';
import { updateProfileVisibility } from '../../services/api/profileApi';
import { inTurn } from '../../services/inTurn';
import type { ProfileAccountScope } from '../../services/session/authScope';
import { isProfileScopeStillCurrent } from './profileCommit';
import { askAboutProfile, type ProfileWrite, tellAboutProfile } from './profileWrites';

/** Sends one change after another: an answer that is hidden and shown again must not end hidden. */
const inVisibilityTurn = <Result>(scope: ProfileAccountScope, send: () => Promise<Result>): Promise<Result> =>
  inTurn(`visibility ${scope.authGeneration} ${scope.accountKey}`, send);

const tellFlags = (scope: ProfileAccountScope, told: readonly ProfileVisibilityFlag[], write?: ProfileWrite) =>
  tellAboutProfile(scope, { told, write }, async (profile) => {
    const flags = Object.fromEntries(told.map((flag) => [profileVisibilityApiFlag(flag), profile[flag] !== false]));
    const reply = await updateProfileVisibility(flags, { accountScope: scope.accountKey });
    return (latest) => mergeServerProfileVisibility(latest, reply);
  });

/** Sends the member's choice about one answer. Rejects when the service doesn't take it. */
export const sendVisibility = (
  scope: ProfileAccountScope,
  flag: ProfileVisibilityFlag,
  write: ProfileWrite,
): Promise<boolean> =>
  inVisibilityTurn(scope, async () => (await isProfileScopeStillCurrent(scope)) && tellFlags(scope, [flag], write));

/** Tells what the member hid or showed while the service didn't hear it. Rejects when it doesn't hear it now. */
export const sendUnsentVisibility = (scope: ProfileAccountScope): Promise<void> =>
  inVisibilityTurn(scope, async () => {
    if (!(await isProfileScopeStillCurrent(scope))) return;
    const { unsent = [] } = askAboutProfile(scope).profile;
    const flags = PROFILE_VISIBILITY_FLAGS.filter((flag) => unsent.includes(flag));
    if (flags.length > 0) await tellFlags(scope, flags);
  });
