import { WEB_HOSTS } from '../config';
import type { ServerBuildRequirement } from './serverBuildRequirement';

/** What is known of the running build. */
export interface BuildFacts {
  channel: string | null;
  isGooglePlayBuild: boolean;
  nativeBuildVersion: string | null;
}

/** The place from which a new version comes. */
export type AppUpdateKind = 'google_play' | 'website_apk';

export interface AppUpdateNotice {
  kind: AppUpdateKind;
  /** What the update is good for; null when nothing is to be said. */
  reason: string | null;
}

/** The numbers below which a build is old while the service has said nothing. */
const BELOW_BUILD = { google_play: 72, website_apk: 71 } as const;
const INTERVAL_MS = 3 * 86_400_000;
const FALLBACK_REASON = 'add a song to your profile and hear the songs on other profiles';
const GOOGLE_PLAY_CHANNEL = 'production-play';
const WEBSITE_CHANNELS = ['production-apk-website', 'production-apk'];

const WEB_DOMAIN = WEB_HOSTS[0] ?? '';
export const APP_UPDATE_DOWNLOAD_URL = `https://${WEB_DOMAIN}/downloads/livoza-android.apk`;
export const DOWNLOAD_BY_HAND = `Open ${WEB_DOMAIN} in your browser and tap Download to get the latest Livoza.`;

export function parseNativeBuildNumber(text: string | null): number | null {
  const digits = text?.trim() ?? '';
  return /^\d{1,8}$/.test(digits) ? Number(digits) || null : null;
}

export function appUpdateSourceFor({
  channel,
  isGooglePlayBuild,
  nativeBuildVersion,
}: BuildFacts): AppUpdateKind | null {
  if (!channel || parseNativeBuildNumber(nativeBuildVersion) === null) return null;
  if (isGooglePlayBuild) return channel === GOOGLE_PLAY_CHANNEL ? 'google_play' : null;
  return WEBSITE_CHANNELS.includes(channel) ? 'website_apk' : null;
}

/** A time that lies ahead comes from a wrong clock. */
function isShownRecently(lastShownAt: string | null, now: number): boolean {
  const shownAt = Number(lastShownAt || Number.NaN);
  return shownAt > 0 && shownAt <= now && now - shownAt < INTERVAL_MS;
}

/** Whether it is worth waiting for a good moment. */
export const mayShowAppUpdateNotice = (facts: BuildFacts, lastShownAt: string | null, now: number): boolean =>
  appUpdateSourceFor(facts) !== null && !isShownRecently(lastShownAt, now);

/** Undefined: the service has said nothing. Null: it wants no notice. */
type Requirement = ServerBuildRequirement | null | undefined;

function appUpdateKindFor(facts: BuildFacts, requirement: Requirement): AppUpdateKind | null {
  const source = appUpdateSourceFor(facts);
  const build = parseNativeBuildNumber(facts.nativeBuildVersion);
  if (!source || build === null || requirement === null) return null;
  return build < (requirement?.below_build ?? BELOW_BUILD[source]) ? source : null;
}

export function appUpdateNoticeToShow(
  facts: BuildFacts,
  lastShownAt: string | null,
  now: number,
  requirement: Requirement,
): AppUpdateNotice | null {
  const kind = mayShowAppUpdateNotice(facts, lastShownAt, now) ? appUpdateKindFor(facts, requirement) : null;
  return kind && { kind, reason: requirement ? requirement.reason : FALLBACK_REASON };
}

export function appUpdateNoticeBody({ kind, reason }: AppUpdateNotice): string {
  const told = reason?.trim().replace(/[\s.]+$/, '');
  const gain = told ? `to ${told}` : 'for the newest features';
  const update =
    kind === 'google_play'
      ? `Update Livoza on Google Play ${gain}.`
      : `Get the latest Livoza ${gain}. It is a big download, so Wi-Fi is best.`;
  return `${update} You stay signed in, and your matches and chats stay as they are.`;
}
