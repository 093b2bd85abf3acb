/*
 * Checks which builds get an update notice and how its text is put together. The table goes
 * through noticeFor, which runs the real rules at a fixed time and keeps just the kind of notice.
 */
import { appUpdateNoticeBody, appUpdateNoticeToShow } from './appUpdateRules';
import { readServerBuildRequirement } from './serverBuildRequirement';

const NOW = 1_800_000_000_000;
const HOUR = 3_600_000;

/**
 * Without a requirement the service has said nothing and the built-in limits apply; null means
 * that it wants no notice.
 */
const noticeFor = (
  channel: string | null,
  build: string | null,
  { shownAt = null, requirement }: { shownAt?: string | null; requirement?: object | null } = {},
) =>
  appUpdateNoticeToShow(
    {
      channel,
      isGooglePlayBuild: channel === 'production' || channel === 'production-play',
      nativeBuildVersion: build,
    },
    shownAt,
    NOW,
    requirement === undefined ? undefined : readServerBuildRequirement({ build_requirement: requirement }),
  )?.kind ?? null;

// The limits are exclusive: on Google Play 71 is below 72, but from the website 71 is not below
// 71. A limit from the service replaces them, so 80 is old under 90. After 73 hours the 72-hour
// interval is over.
test.each([
  ['production-play', '71', {}, 'google_play'],
  ['production-play', '72', {}, null],
  ['production', '1', {}, null],
  ['production-apk', '70', {}, 'website_apk'],
  ['production-apk-website', '71', {}, null],
  [null, '1', {}, null],
  ['production-apk', '0', {}, null],
  ['production-apk', '1.2', {}, null],
  ['production-apk', '80', { requirement: { below_build: 90 } }, 'website_apk'],
  ['production-apk', '90', { requirement: { below_build: 90 } }, null],
  ['production-apk', '1', { requirement: null }, null],
  ['production-apk', '1', { shownAt: String(NOW - HOUR) }, null],
  ['production-apk', '1', { shownAt: String(NOW - 73 * HOUR) }, 'website_apk'],
  // The clock was wrong then.
  ['production-apk', '1', { shownAt: String(NOW + HOUR) }, 'website_apk'],
  ['production-apk', '1', { shownAt: 'yesterday' }, 'website_apk'],
] as const)('a build of %s numbered %s, %j: %s', (channel, build, given, kind) => {
  expect(noticeFor(channel, build, given)).toBe(kind);
});

test('the reason stands in the middle of the text, or something general does', () => {
  const end = ' You stay signed in, and your matches and chats stay as they are.';
  expect(appUpdateNoticeBody({ kind: 'website_apk', reason: ' hear songs. ' })).toBe(
    `Get the latest Livoza to hear songs. It is a big download, so Wi-Fi is best.${end}`,
  );
  // Trimming leaves a lone full stop, which the pattern then strips, so the general words step in.
  expect(appUpdateNoticeBody({ kind: 'google_play', reason: ' . ' })).toBe(
    `Update Livoza on Google Play for the newest features.${end}`,
  );
});
