// @ts-check

/** The highest number that members have on their phones: Android installs no lower one over it. */
const NEWEST_INSTALLED_BUILD = 72;
/** The service takes no report of a higher one. */
const BUILD_MAX = 10_000_000;

/**
 * The channels of a release, each with the Gradle task that packs it and the command for it.
 *
 * @type {Readonly<Record<string, { task: string, command: string } | undefined>>}
 */
const CHANNELS = {
  'production-apk-website': { task: 'packageRelease', command: './gradlew assembleRelease' },
  'production-play': { task: 'packageReleaseBundle', command: './gradlew bundleRelease' },
};

/**
 * What a build can be told, read from its environment. A release can't do without the needed ones.
 * The bundler writes the values into the JavaScript, anew for each package; `src/config.ts` gives each its default.
 * Those of the project are written into `android/` by "expo prebuild", and those of the key stay outside.
 *
 * @type {readonly {
 *   name: string,
 *   kind: 'origin' | 'origins' | 'text' | 'build' | 'channel',
 *   needed?: true,
 *   part?: 'project' | 'key',
 * }[]}
 */
const BUILD_SETTINGS = [
  { name: 'EXPO_PUBLIC_PRODUCTION_API_ORIGIN', kind: 'origin', needed: true },
  { name: 'EXPO_PUBLIC_APPROVED_API_ORIGINS', kind: 'origins' },
  { name: 'EXPO_PUBLIC_API_ORIGIN', kind: 'origin' },
  { name: 'EXPO_PUBLIC_EARLIER_API_ORIGINS', kind: 'origins' },
  { name: 'EXPO_PUBLIC_MEDIA_ORIGIN', kind: 'origin' },
  { name: 'EXPO_PUBLIC_FORMER_STORAGE_ORIGIN', kind: 'origin' },
  { name: 'EXPO_PUBLIC_LEGAL_ORIGIN', kind: 'origin', needed: true },
  { name: 'EXPO_PUBLIC_WEB_HOSTS', kind: 'text', needed: true },
  { name: 'EXPO_PUBLIC_MAP_SEARCH_URL', kind: 'origin' },
  { name: 'EXPO_PUBLIC_PAYMENT_GATEWAY_HOST', kind: 'text', needed: true },
  { name: 'EXPO_PUBLIC_CRASH_REPORTING_DSN', kind: 'origin' },
  { name: 'EXPO_PUBLIC_SUPPORT_EMAIL', kind: 'text', needed: true },
  { name: 'EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID', kind: 'text' },
  { name: 'EXPO_PUBLIC_GOOGLE_ANDROID_CLIENT_ID', kind: 'text' },
  { name: 'EXPO_PUBLIC_GOOGLE_IOS_CLIENT_ID', kind: 'text' },
  { name: 'EXPO_PUBLIC_PUSH_PROJECT_ID', kind: 'text', needed: true },
  { name: 'EXPO_PUBLIC_UPDATE_CHANNEL', kind: 'channel', needed: true, part: 'project' },
  { name: 'EXPO_PUBLIC_UPDATES_URL', kind: 'origin', needed: true, part: 'project' },
  { name: 'BUILD_NUMBER', kind: 'build', needed: true, part: 'project' },
  { name: 'INVITE_HOST', kind: 'text', part: 'project' },
  { name: 'GOOGLE_SERVICES_FILE', kind: 'text', needed: true, part: 'project' },
  { name: 'KEYSTORE_FILE', kind: 'text', needed: true, part: 'key' },
  { name: 'KEYSTORE_PASSWORD', kind: 'text', needed: true, part: 'key' },
  { name: 'KEYSTORE_KEY_ALIAS', kind: 'text', needed: true, part: 'key' },
  { name: 'KEYSTORE_KEY_PASSWORD', kind: 'text', part: 'key' },
];

/** Set by the toolchain or by our own scripts, not by whoever makes a build. */
const TOOLCHAIN_NAMES = new Set(['EXPO_PUBLIC_USE_RN_FETCH']);

const isReleasable = (/** @type {string} */ build) =>
  /^\d+$/.test(build) && Number(build) > NEWEST_INSTALLED_BUILD && Number(build) <= BUILD_MAX;

/** @typedef {Readonly<Record<string, string | undefined>>} Environment */

/**
 * What is wrong with one setting of a release.
 *
 * @param {typeof BUILD_SETTINGS[number]} setting
 * @param {Environment} environment
 */
function valueProblems({ name, kind, needed }, environment) {
  const value = environment[name]?.trim();
  if (!value) return needed ? [`A release build needs ${name}; README.md tells what it is.`] : [];
  if (kind === 'text') return [];
  if (kind === 'build') {
    const range = `from ${NEWEST_INSTALLED_BUILD + 1} to ${BUILD_MAX}`;
    return isReleasable(value) ? [] : [`${name} must be a whole number ${range}, not ${value}.`];
  }
  if (kind === 'channel') {
    return CHANNELS[value] ? [] : [`${name} must be ${Object.keys(CHANNELS).join(' or ')}, not ${value}.`];
  }
  const insecure = value.split(',').filter((origin) => !origin.trim().startsWith('https://'));
  return insecure.map((origin) => `${name} must start with https:// in a release build, not ${origin.trim()}.`);
}

/**
 * One line for each thing that is wrong with what the JavaScript is told; empty when the build may go on.
 *
 * @param {Environment} environment
 * @param {{ release: boolean }} options
 */
function buildSettingProblems(environment, { release }) {
  const known = new Set([...TOOLCHAIN_NAMES, ...BUILD_SETTINGS.map(({ name }) => name)]);
  const unknown = Object.keys(environment).filter((name) => name.startsWith('EXPO_PUBLIC_') && !known.has(name));
  const problems = unknown.map((name) => `${name} is not a setting of this app; README.md lists them all.`);
  if (!release) return problems;
  return [
    ...problems,
    ...BUILD_SETTINGS.filter(({ part }) => !part).flatMap((setting) => valueProblems(setting, environment)),
  ];
}

/**
 * All that `app.config.js` and our plugins may read: what else they read would not be compared by `releaseProblems`.
 *
 * @param {Environment} environment
 * @returns {Environment}
 */
const projectSettings = (environment) =>
  Object.fromEntries(
    BUILD_SETTINGS.filter(({ part }) => part === 'project').map(({ name }) => [
      name,
      environment[name]?.trim() || undefined,
    ]),
  );

/**
 * One line for each reason why Gradle must not make a release; empty when members can be given it.
 *
 * @param {{
 *   environment: Environment,
 *   exported: Environment,
 *   project: Environment,
 *   tasks: readonly string[],
 * }} release `exported` is what Gradle itself sees of the environment, without `.env.local`; `project` holds the
 *   settings with which the Android project was made, `tasks` the packages that are asked for.
 */
function releaseProblems({ environment, exported, project, tasks }) {
  const problems = [
    ...buildSettingProblems(environment, { release: true }),
    ...BUILD_SETTINGS.filter(({ part }) => part).flatMap((setting) =>
      valueProblems(setting, setting.part === 'key' ? exported : environment),
    ),
  ];
  if (problems.length > 0) return problems;

  const now = projectSettings(environment);
  const changed = Object.keys(now).filter((name) => now[name] !== project[name]);
  if (changed.length > 0) {
    return [`The Android project was made with another ${changed.join(', ')}: run "expo prebuild" again.`];
  }
  const channel = now.EXPO_PUBLIC_UPDATE_CHANNEL ?? '';
  const isFitting = tasks.every((task) => task === CHANNELS[channel]?.task);
  return isFitting
    ? []
    : [`EXPO_PUBLIC_UPDATE_CHANNEL is ${channel}: only "${CHANNELS[channel]?.command}" makes its package.`];
}

module.exports = { BUILD_SETTINGS, buildSettingProblems, projectSettings, releaseProblems };
