// @ts-check

/** The highest number that members have on their phones: Android installs no lower one over it. */
const NEWEST_INSTALLED_BUILD = 72;
/** The service takes no report of a higher one. */
const BUILD_MAX = 10_000_000;

/**
 * What a build can be told, read from its environment. `src/config.ts` gives each its default;
 * the bundler puts the values into the app when it is built. A release can't do without the needed ones.
 *
 * @type {readonly { name: string, kind: 'origin' | 'origins' | 'text' | 'build', meaning: string, needed?: true }[]}
 */
const BUILD_SETTINGS = [
  {
    name: 'EXPO_PUBLIC_PRODUCTION_API_ORIGIN',
    kind: 'origin',
    meaning: 'Production origin of the service',
    needed: true,
  },
  { name: 'EXPO_PUBLIC_APPROVED_API_ORIGINS', kind: 'origins', meaning: 'Two further approved origins of the service' },
  {
    name: 'EXPO_PUBLIC_API_ORIGIN',
    kind: 'origin',
    meaning: 'The one of these origins that this build talks to; none: the production origin',
  },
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
  { name: 'EXPO_PUBLIC_LEGAL_ORIGIN', kind: 'origin', meaning: 'Web origin of the legal pages', needed: true },
  {
    name: 'EXPO_PUBLIC_WEB_HOSTS',
    kind: 'text',
    meaning: 'Six web hosts that links sent by the service may open',
    needed: true,
  },
  {
    name: 'EXPO_PUBLIC_MAP_SEARCH_URL',
    kind: 'origin',
    meaning: 'Map search page; gets the place in its query parameter q',
  },
  {
    name: 'EXPO_PUBLIC_PAYMENT_GATEWAY_HOST',
    kind: 'text',
    meaning: 'Host of the payment gateway; payments open no other page',
    needed: true,
  },
  {
    name: 'EXPO_PUBLIC_CRASH_REPORTING_DSN',
    kind: 'origin',
    meaning: 'Crash-reporting endpoint with its key; none: nothing is reported',
  },
  { name: 'EXPO_PUBLIC_SUPPORT_EMAIL', kind: 'text', meaning: 'Support address shown to members', needed: true },
  { name: 'EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID', kind: 'text', meaning: 'Google client identifier, web' },
  { name: 'EXPO_PUBLIC_GOOGLE_ANDROID_CLIENT_ID', kind: 'text', meaning: 'Google client identifier, Android' },
  { name: 'EXPO_PUBLIC_GOOGLE_IOS_CLIENT_ID', kind: 'text', meaning: 'Google client identifier, iOS' },
  { name: 'EXPO_PUBLIC_PUSH_PROJECT_ID', kind: 'text', meaning: 'Push project of the app', needed: true },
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
  {
    name: 'BUILD_NUMBER',
    kind: 'build',
    meaning: `Version code: above ${NEWEST_INSTALLED_BUILD}, which members have, and higher in each release`,
    needed: true,
  },
  {
    name: 'INVITE_HOST',
    kind: 'text',
    meaning: 'Host of invite links, all of which open the app; no other page may lie there',
  },
  { name: 'GOOGLE_SERVICES_FILE', kind: 'text', meaning: 'Firebase file of the app, for push messages', needed: true },
  { name: 'KEYSTORE_FILE', kind: 'text', meaning: 'Keystore that signs releases, with its whole path' },
  { name: 'KEYSTORE_PASSWORD', kind: 'text', meaning: 'Its password' },
  { name: 'KEYSTORE_KEY_ALIAS', kind: 'text', meaning: 'Name of the key in it' },
  { name: 'KEYSTORE_KEY_PASSWORD', kind: 'text', meaning: 'Password of the key; none: that of the keystore' },
];

/** Set by the toolchain or by our own scripts, not by whoever makes a build. */
const TOOLCHAIN_NAMES = new Set(['EXPO_PUBLIC_USE_RN_FETCH']);

const isReleasable = (/** @type {string} */ build) =>
  /^\d+$/.test(build) && Number(build) > NEWEST_INSTALLED_BUILD && Number(build) <= BUILD_MAX;

/**
 * One line for each thing that is wrong; empty when the build may go on.
 *
 * @param {Readonly<Record<string, string | undefined>>} environment
 * @param {{ release: boolean }} options
 */
function buildSettingProblems(environment, { release }) {
  const known = new Set([...TOOLCHAIN_NAMES, ...BUILD_SETTINGS.map(({ name }) => name)]);
  const unknown = Object.keys(environment).filter((name) => name.startsWith('EXPO_PUBLIC_') && !known.has(name));
  const problems = unknown.map((name) => `${name} is not a setting of this app; README.md lists them all.`);
  if (!release) return problems;

  for (const { name, kind, needed } of BUILD_SETTINGS) {
    const value = environment[name]?.trim();
    if (!value) {
      if (needed) problems.push(`A release build needs ${name}; README.md tells what it is.`);
      continue;
    }
    if (kind === 'build' && !isReleasable(value)) {
      problems.push(`${name} must be a whole number from ${NEWEST_INSTALLED_BUILD + 1} to ${BUILD_MAX}, not ${value}.`);
    }
    const origins = kind === 'text' || kind === 'build' ? [] : value.split(',').map((origin) => origin.trim());
    for (const origin of origins) {
      if (!origin.startsWith('https://')) {
        problems.push(`${name} must start with https:// in a release build, not ${origin}.`);
      }
    }
  }
  return problems;
}

module.exports = { BUILD_SETTINGS, NEWEST_INSTALLED_BUILD, buildSettingProblems };
