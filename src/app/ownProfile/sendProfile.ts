import { upsertProfile } from '../../services/api/profileApi';
import type { MyProfilePayload } from '../../services/api/profileReplies';
import { forgetAccountGates } from '../../services/api/statusBundle';
import type { UserProfile } from '../../services/profileRecords';
import { getErrorMessage, UNREACHABLE } from '../../services/requests/errorText';
import type { ProfileAccountScope } from '../../services/session/authScope';
import { profileToChange } from './profileCommit';
import { buildProfileUpsertPayload } from './profilePayload';
import { asksForSelfieCheck } from './profileRules';

/** Rejects with the service's words when it refuses the profile. */
export async function sendProfile(
  profile: UserProfile,
  { accountKey }: ProfileAccountScope,
): Promise<MyProfilePayload> {
  try {
    return await upsertProfile(buildProfileUpsertPayload(profile), { accountScope: accountKey });
  } catch (error) {
    if (!asksForSelfieCheck(getErrorMessage(error))) throw error;
    // The member passed the check while this answer was on its way: it counts as if nobody had heard the profile.
    const isPassed = !profile.profileVerificationPrechecked && profileToChange().profileVerificationPrechecked;
    if (isPassed) throw new Error(UNREACHABLE, { cause: error });
    // What the phone keeps of the account's status may still call the check passed, and would close it again.
    forgetAccountGates();
    throw error;
  }
}
