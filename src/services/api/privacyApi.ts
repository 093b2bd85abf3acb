import { cachedFetch, getCached, invalidateCachePrefix, setCache } from '../requests/apiCache';
import { type FailureText, fixedText, isNotTaken, rawDetailOr } from '../requests/apiErrors';
import { getResponseDetail } from '../requests/errorText';
import { flag, type Read, recordOf, textOrNull } from '../requests/replyShapes';
import { askService, type ServiceCall } from '../requests/serviceCalls';
import { forSameMember } from '../session/sameMember';
import { amendProfileStatusBundle, getProfileStatusBundle, invalidateProfileStatusBundle } from './statusBundle';

export const privacyStatus = recordOf({
  /** Null while the account isn't paused. */
  paused_until: textOrNull,
  show_last_active: flag,
  show_location: flag,
});

export type PrivacyStatus = Read<typeof privacyStatus>;

const STATUS = '/privacy/status';

export const getPrivacyStatus = (): Promise<PrivacyStatus> =>
  cachedFetch(STATUS, () =>
    askService(STATUS, { failure: fixedText('Failed to load privacy status'), read: privacyStatus }),
  );

/** What is known without a request. */
export const getPrivacyStatusSnapshot = (): PrivacyStatus | null => getCached<PrivacyStatus>(STATUS);

/** Keeps the new status, and has everything read again that shows the member to others or others to the member. */
async function changePrivacy(path: string, call: ServiceCall): Promise<PrivacyStatus> {
  const follow = forSameMember();
  const status = await askService(path, { ...call, read: privacyStatus }).catch((error: unknown) => {
    // Unanswered, the change may have been taken.
    if (!isNotTaken(error)) follow(() => invalidateCachePrefix('/privacy'));
    throw error;
  });
  follow(() => {
    invalidateCachePrefix('/privacy');
    setCache(STATUS, status);
    invalidateCachePrefix('/matching');
  });
  return status;
}

export type PauseDuration = '1w' | '2w' | '1m' | '3m';

export const pauseAccount = (duration: PauseDuration): Promise<PrivacyStatus> =>
  changePrivacy('/privacy/pause', { method: 'POST', body: { duration }, failure: rawDetailOr('Pause failed') });

export const unpauseAccount = (): Promise<PrivacyStatus> =>
  changePrivacy('/privacy/unpause', { method: 'POST', failure: rawDetailOr('Unpause failed') });

const settingsFailure: FailureText = {
  fallback: 'Update failed',
  words: async (response) =>
    response.status === 429
      ? 'Too many changes too quickly. Wait a minute and try again.'
      : getResponseDetail(response),
};

export type PrivacySettings = Partial<Pick<PrivacyStatus, 'show_last_active' | 'show_location'>>;

export const updatePrivacySettings = (settings: PrivacySettings): Promise<PrivacyStatus> =>
  changePrivacy('/privacy/settings', { method: 'PUT', body: settings, failure: settingsFailure });

const stealthStatus = recordOf({ enabled: flag }, { stealth_until: textOrNull });

type StealthStatus = Read<typeof stealthStatus>;

const STEALTH = '/subscriptions/stealth';

export const getStealthStatus = (): Promise<StealthStatus> =>
  askService(STEALTH, { failure: fixedText('Failed to get stealth status'), read: stealthStatus });

export async function toggleStealth(enabled: boolean): Promise<StealthStatus> {
  const follow = forSameMember();
  try {
    const stealth = await askService(STEALTH, {
      method: 'POST',
      body: { enabled },
      failure: rawDetailOr('Stealth toggle failed'),
      read: stealthStatus,
    });
    // The next start begins from the status that is known now, and a newer one may not come.
    follow(() => amendProfileStatusBundle({ stealth }));
    return stealth;
  } finally {
    // Also after a failure, which may have been none. Whoever shows the member's status hears of the new one by itself.
    follow(() => {
      invalidateProfileStatusBundle();
      getProfileStatusBundle(true).catch(() => {});
    });
  }
}
