// @ts-check

/**
 * What a build can be told, read from its environment. `src/config.ts` gives each its default;
 * the bundler puts the values into the app when it is built.
 *
 * @type {readonly { name: string, kind: 'origin' | 'origins' | 'text', meaning: string }[]}
 */
const BUILD_SETTINGS = [
  { name: 'EXPO_PUBLIC_API_ORIGIN', kind: 'origin', meaning: 'Origin of the service that this build talks to' },
  {
    name: 'EXPO_PUBLIC_PRODUCTION_API_ORIGIN',
    kind: 'origin',
    meaning: 'Production origin; used when the one above is not approved',
  },
  { name: 'EXPO_PUBLIC_APPROVED_API_ORIGINS', kind: 'origins', meaning: 'Two further approved origins of the service' },
  {
    name: 'EXPO_PUBLIC_EARLIER_API_ORIGINS',
    kind: 'origins',
    meaning: 'Earlier origins, whose stored sessions are still found',
  },
  { name: 'EXPO_PUBLIC_MEDIA_ORIGIN', kind: 'origin', meaning: 'Origin of hosted photos and songs' },
  {
    name: 'EXPO_PUBLIC_FORMER_STORAGE_ORIGIN',
    kind: 'origin',
    meaning: 'Former origin of photos; stored addresses move to the media origin',
  },
  { name: 'EXPO_PUBLIC_LEGAL_ORIGIN', kind: 'origin', meaning: 'Web origin of the legal pages' },
  { name: 'EXPO_PUBLIC_WEB_HOSTS', kind: 'text', meaning: 'Six web hosts that links sent by the service may open' },
  {
    name: 'EXPO_PUBLIC_MAP_SEARCH_URL',
    kind: 'origin',
    meaning: 'Map search page; gets the place in its query parameter q',
  },
  { name: 'EXPO_PUBLIC_PAYMENT_GATEWAY_HOST', kind: 'text', meaning: 'Host of the payment gateway' },
  {
    name: 'EXPO_PUBLIC_CRASH_REPORTING_DSN',
    kind: 'origin',
    meaning: 'Crash-reporting endpoint with its key; none: nothing is reported',
  },
  { name: 'EXPO_PUBLIC_SUPPORT_EMAIL', kind: 'text', meaning: 'Support address shown to members' },
  { name: 'EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID', kind: 'text', meaning: 'Google client identifier, web' },
  { name: 'EXPO_PUBLIC_GOOGLE_ANDROID_CLIENT_ID', kind: 'text', meaning: 'Google client identifier, Android' },
  { name: 'EXPO_PUBLIC_GOOGLE_IOS_CLIENT_ID', kind: 'text', meaning: 'Google client identifier, iOS' },
  { name: 'EXPO_PUBLIC_PUSH_PROJECT_ID', kind: 'text', meaning: 'Push project of the app' },
  {
    name: 'EXPO_PUBLIC_UPDATE_CHANNEL',
    kind: 'text',
    meaning: 'Update channel: production-play for a store build, production-apk-website for a direct download',
  },
  {
    name: 'EXPO_PUBLIC_UPDATES_URL',
    kind: 'origin',
    meaning: 'Address that serves over-the-air updates; none: updates are off',
  },
];

/** Set by the toolchain or by our own scripts, not by whoever makes a build. */
const TOOLCHAIN_NAMES = new Set(['EXPO_PUBLIC_USE_RN_FETCH']);

/**
 * One line for each thing that is wrong; empty when the build may go on.
 *
 * @param {Readonly<Record<string, string | undefined>>} environment
 * @param {{ release: boolean }} options
 */
function buildSettingProblems(environment, options) {
  const known = new Map(BUILD_SETTINGS.map((setting) => [setting.name, setting]));
  /** @type {string[]} */
  const problems = [];
  for (const [name, value] of Object.entries(environment)) {
    if (!name.startsWith('EXPO_PUBLIC_') || TOOLCHAIN_NAMES.has(name)) continue;
    const setting = known.get(name);
    if (!setting) {
      problems.push(`${name} is not a setting of this app; README.md lists them all.`);
      continue;
    }
    if (!options.release || !value?.trim()) continue;
    const origins = setting.kind === 'origin' ? [value] : setting.kind === 'origins' ? value.split(',') : [];
    for (const origin of origins) {
      if (!origin.trim().startsWith('https://')) {
        problems.push(`${name} must start with https:// in a release build, not ${origin.trim()}.`);
      }
    }
  }
  return problems;
}

module.exports = { BUILD_SETTINGS, buildSettingProblems };
