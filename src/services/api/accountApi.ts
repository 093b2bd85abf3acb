import { getAppState } from '../../device/appState';
import { isGooglePlayBuild } from '../buildFlags';
import { reverseGeocodeDeviceLocation } from '../deviceGeocoder';
import { isJsonRecord } from '../jsonRecord';
import { detailOr, fixedText, getRawDetail, rawDetailOr } from '../requests/apiErrors';
import {
  anything,
  flag,
  listOrEmpty,
  number,
  or,
  type Read,
  type Reader,
  recordOf,
  text,
  textOrNumber,
} from '../requests/replyShapes';
import { authFetch, getUsableSession } from '../requests/requestRoad';
import { askService, tellService } from '../requests/serviceCalls';
import { settleWithin } from '../requests/settleWithin';
import type { AccountAppeal, AccountStatus } from '../session/accountStatus';
import { getOrCreateDeviceId } from '../session/deviceId';
import { whenLogoutsTold } from '../session/serverLogout';
import { normalizeStructuredLocation, type StructuredLocation } from '../structuredLocation';
import { forgetAccountGates } from './statusBundle';

const DEVICE_PLATFORM = 'android';

export async function registerPushToken(pushToken: string, androidChannels: number | null = null): Promise<void> {
  await whenLogoutsTold();
  await tellService('/auth/push-token', {
    method: 'POST',
    body: {
      push_token: pushToken,
      device_platform: DEVICE_PLATFORM,
      app: isGooglePlayBuild() ? 'livoza_play' : 'livoza',
      android_channels: androidChannels ?? undefined,
    },
    failure: detailOr("We're having trouble setting up notifications. Please try again soon."),
  });
}

/** Null when nothing was sent: the app is not in front, or nobody is signed in. */
export async function sendForegroundHeartbeat(): Promise<unknown> {
  if (getAppState() !== 'active') return null;
  const session = await getUsableSession();
  if (!session) return null;
  const clientId = session.deviceId || (await getOrCreateDeviceId());
  return askService('/app/foreground-heartbeat', {
    method: 'POST',
    body: { platform: DEVICE_PLATFORM, client_id: clientId, state: 'active' },
    timeoutMs: 8_000,
    failure: detailOr('Foreground heartbeat failed'),
    read: or(anything, {}),
  });
}

/** What runs on this phone; a fact that isn't known is null. */
export interface ClientBuildReport {
  surface: 'android_play' | 'android_apk';
  version: string | null;
  build: number | null;
  update_id: string | null;
  runtime: string | null;
  device_maker: string | null;
  device_model: string | null;
}

/** Whether the service took note of the build. */
export async function sendClientBuildReport(report: ClientBuildReport): Promise<boolean> {
  const response = await authFetch('/app/client-build', {
    method: 'POST',
    body: JSON.stringify(report),
    timeoutMs: 8_000,
  });
  const reply: unknown = response.ok ? await response.json().catch(() => null) : null;
  return isJsonRecord(reply) && reply.recorded === true;
}

const GEOCODER_LIMIT_MS = 5_000;

/** The member's place as the service names it, else as the phone does; undefined when the service didn't take it. */
export async function updateCurrentLocation(
  latitude: number,
  longitude: number,
  accountScope?: string,
): Promise<StructuredLocation | null | undefined> {
  const place = (await settleWithin(reverseGeocodeDeviceLocation(latitude, longitude), GEOCODER_LIMIT_MS)) ?? null;
  return askService('/profiles/me/location', {
    method: 'POST',
    body: { latitude, longitude, ...(place && { city: place.city, state: place.state, country: place.country }) },
    timeoutMs: 10_000,
    accountScope,
    failure: fixedText(''),
    read: (reply) => normalizeStructuredLocation(isJsonRecord(reply) ? reply.location : null) ?? place,
  }).catch(() => undefined);
}

const accountAppeal: Reader<AccountAppeal> = recordOf(
  { id: or(textOrNumber, ''), status: or(text, ''), reason: or(text, '') },
  { admin_response: or(text, null) },
);

export const accountStatus: Reader<AccountStatus> = recordOf(
  {
    status: text,
    suspension_reason: or(text, null),
    ban_reason: or(text, null),
    suspended_at: or(text, null),
    banned_at: or(text, null),
    suspension_count: or(number, 0),
    has_pending_appeal: or(flag, false),
    appeal_history: listOrEmpty(accountAppeal),
    support_email: or(text, ''),
  },
  {
    reason_category: text,
    expected_review_window: text,
    next_action: text,
    email_verified: flag,
    phone_verified: flag,
    account_verified: flag,
    requires_email_verification: flag,
    username_recovery_setup_completed: flag,
  },
);

export const getAccountStatus = (): Promise<AccountStatus> =>
  askService('/auth/me/status', {
    failure: {
      fallback: 'Failed to get account status',
      words: (response) => getRawDetail(response, 'Failed to get status'),
    },
    read: accountStatus,
  });

export const submitAppeal = (reason: string): Promise<void> =>
  tellService('/auth/me/appeal', {
    method: 'POST',
    body: { reason },
    failure: rawDetailOr('Appeal submission failed'),
  });

const recoverySetup = recordOf({ username_recovery_setup_completed: or(flag, false) });

export async function saveUsernameRecoverySetup(
  contact: string,
  recoveryPhrase: string,
): Promise<Read<typeof recoverySetup>> {
  const reply = await askService('/auth/username/recovery-setup', {
    method: 'POST',
    body: { contact, recovery_phrase: recoveryPhrase },
    timeoutMs: 30_000,
    failure: detailOr('Recovery setup failed. Check your connection and try again.'),
    read: recoverySetup,
  });
  forgetAccountGates();
  return reply;
}

export const deleteMyAccount = (reason?: string | null, notes?: string | null): Promise<void> =>
  tellService('/account/me', {
    method: 'DELETE',
    body: { reason: reason || 'other', notes: notes || null },
    failure: rawDetailOr('Account deletion failed'),
  });

const referrals = recordOf({
  enabled: or(flag, false),
  code: or(text, ''),
  link: or(text, ''),
  invited_count: or(number, 0),
  qualified_count: or(number, 0),
  rewarded_count: or(number, 0),
});

export type Referrals = Read<typeof referrals>;

export const getReferralsMe = (): Promise<Referrals> =>
  askService('/referrals/me', { failure: fixedText('Failed to load referral info'), read: referrals });

const premiumInsights = recordOf(
  {
    priority_window_label: or(text, ''),
    optimization_prompts: listOrEmpty(text),
  },
  {
    weekly_visibility: recordOf(
      { incoming_likes_7d: or(number, 0), matches_7d: or(number, 0), summary: or(text, '') },
      { profile_score: textOrNumber },
    ),
  },
);

export type PremiumInsights = Read<typeof premiumInsights>;

export const getPremiumInsights = (): Promise<PremiumInsights> =>
  askService('/subscriptions/premium-insights', {
    failure: rawDetailOr('Failed to load premium insights'),
    read: premiumInsights,
  });
