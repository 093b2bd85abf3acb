/*
 * Checks the rules for build settings on plain objects passed as the environment, then holds the
 * list of settings against `src/config.ts` and `README.md`. In both tables a case starts from a
 * valid set, overrides parts of it where needed, and the names found in the resulting problems
 * must equal `wrong`. That comparison is ordered, so `wrong` follows the order of
 * `BUILD_SETTINGS`.
 */
import { readFileSync } from 'node:fs';
import { BUILD_SETTINGS, buildSettingProblems, projectSettings, releaseProblems } from './buildSettings';

const BUNDLE = {
  EXPO_PUBLIC_PRODUCTION_API_ORIGIN: 'https://api.livoza.example',
  EXPO_PUBLIC_WEB_HOSTS: 'livoza.example',
  EXPO_PUBLIC_PAYMENT_GATEWAY_HOST: 'gateway.example',
  EXPO_PUBLIC_LEGAL_ORIGIN: 'https://livoza.example',
  EXPO_PUBLIC_SUPPORT_EMAIL: 'help@livoza.example',
  EXPO_PUBLIC_PUSH_PROJECT_ID: 'push',
};

/**
 * Build 73 is the lowest that passes, as a number must be above 72. `INVITE_HOST` is optional and
 * left out, which lets a case add it as a change.
 */
const PROJECT = {
  EXPO_PUBLIC_UPDATE_CHANNEL: 'production-apk-website',
  EXPO_PUBLIC_UPDATES_URL: 'https://updates.livoza.example',
  BUILD_NUMBER: '73',
  GOOGLE_SERVICES_FILE: 'google-services.json',
};

const KEY = { KEYSTORE_FILE: '/livoza.keystore', KEYSTORE_PASSWORD: 'secret', KEYSTORE_KEY_ALIAS: 'livoza' };

/**
 * Takes the setting names out of the messages: capitals followed by an underscore, so `README.md`
 * is not taken for one.
 */
const namesIn = (problems: readonly string[]) => problems.flatMap((problem) => problem.match(/[A-Z]+_\w+/g) ?? []);

test.each([
  { name: 'nothing set while developing', given: { PATH: '/bin' }, release: false, wrong: [] },
  { name: 'http while developing', given: { EXPO_PUBLIC_API_ORIGIN: 'http://10.0.0.2' }, release: false, wrong: [] },
  { name: 'a misspelt name', given: { EXPO_PUBLIC_API_ORIGN: 'x' }, release: false, wrong: ['EXPO_PUBLIC_API_ORIGN'] },
  { name: 'a bundle with all it holds', given: BUNDLE, release: true, wrong: [] },
  {
    name: 'a release that would talk to the local service',
    given: { ...BUNDLE, EXPO_PUBLIC_PRODUCTION_API_ORIGIN: undefined, EXPO_PUBLIC_WEB_HOSTS: ' ' },
    release: true,
    wrong: ['EXPO_PUBLIC_PRODUCTION_API_ORIGIN', 'EXPO_PUBLIC_WEB_HOSTS'],
  },
  {
    name: 'a release that nobody could write to or hear from',
    given: {
      ...BUNDLE,
      EXPO_PUBLIC_LEGAL_ORIGIN: '',
      EXPO_PUBLIC_SUPPORT_EMAIL: '',
      EXPO_PUBLIC_PUSH_PROJECT_ID: '',
    },
    release: true,
    wrong: ['EXPO_PUBLIC_LEGAL_ORIGIN', 'EXPO_PUBLIC_SUPPORT_EMAIL', 'EXPO_PUBLIC_PUSH_PROJECT_ID'],
  },
  {
    name: 'plain http in a release, also as one of a list',
    given: {
      ...BUNDLE,
      EXPO_PUBLIC_APPROVED_API_ORIGINS: 'https://a.example,ftp://b.example',
      EXPO_PUBLIC_API_ORIGIN: 'http://10.0.0.2',
    },
    release: true,
    wrong: ['EXPO_PUBLIC_APPROVED_API_ORIGINS', 'EXPO_PUBLIC_API_ORIGIN'],
  },
])('$name', ({ given, release, wrong }) => {
  expect(namesIn(buildSettingProblems(given, { release }))).toEqual(wrong);
});

const WEBSITE = ['packageRelease'];
const STORE = ['packageReleaseBundle'];

test.each<{ name: string; given?: object; exported?: object; prebuilt?: object; tasks?: string[]; wrong: string[] }>([
  { name: 'for the website', wrong: [] },
  {
    name: 'for the store',
    given: { EXPO_PUBLIC_UPDATE_CHANNEL: 'production-play' },
    prebuilt: { EXPO_PUBLIC_UPDATE_CHANNEL: 'production-play' },
    tasks: STORE,
    wrong: [],
  },
  { name: 'that could never be updated', given: { EXPO_PUBLIC_UPDATES_URL: '' }, wrong: ['EXPO_PUBLIC_UPDATES_URL'] },
  {
    name: 'that no notice of a new version would reach',
    given: { EXPO_PUBLIC_UPDATE_CHANNEL: 'production-apk-web' },
    wrong: ['EXPO_PUBLIC_UPDATE_CHANNEL'],
  },
  ...[undefined, '72', '73.5', '2026122501'].map((build) => ({
    name: `that no phone takes as an update, or that it can't tell of: ${build}`,
    given: { BUILD_NUMBER: build },
    wrong: ['BUILD_NUMBER'],
  })),
  { name: 'with a key that Gradle will not see', exported: { KEYSTORE_FILE: '' }, wrong: ['KEYSTORE_FILE'] },
  {
    name: 'told of another channel and a new invite host since its project was made',
    given: { EXPO_PUBLIC_UPDATE_CHANNEL: 'production-play', INVITE_HOST: 'invite.livoza.example' },
    tasks: STORE,
    wrong: ['EXPO_PUBLIC_UPDATE_CHANNEL', 'INVITE_HOST'],
  },
  {
    name: 'whose JavaScript alone has other settings',
    given: { EXPO_PUBLIC_API_ORIGIN: 'https://b.example' },
    wrong: [],
  },
])('a release $name', ({ given, exported, prebuilt, tasks = WEBSITE, wrong }) => {
  // Later spreads win, so a case can also unset a value: `BUILD_NUMBER: undefined` replaces the
  // '73'.
  const environment = { ...BUNDLE, ...PROJECT, ...KEY, ...given };
  // Made without `given`, so a project setting that differs there counts as changed since the
  // prebuild. The trip through JSON drops undefined entries such as `INVITE_HOST`, which must
  // still compare as equal to an unset one.
  const project = JSON.parse(JSON.stringify(projectSettings({ ...PROJECT, ...prebuilt })));
  // What Gradle sees equals the environment unless a case says otherwise. Key settings are looked
  // up in it alone, so an empty `KEYSTORE_FILE` there is a problem though `environment` has one.
  const problems = releaseProblems({ environment, exported: { ...environment, ...exported }, project, tasks });
  expect(namesIn(problems)).toEqual(wrong);
});

test('the app reads no setting that its build refuses', () => {
  const read = readFileSync('src/config.ts', 'utf8').match(/EXPO_PUBLIC_\w+/g) ?? [];
  // Outside a release only unknown names are reported, so the value 'x' is never judged.
  expect(buildSettingProblems(Object.fromEntries(read.map((name) => [name, 'x'])), { release: false })).toEqual([]);
});

test('the README lists every setting, and sets those that a release needs', () => {
  const readme = readFileSync('README.md', 'utf8');
  expect(BUILD_SETTINGS.filter(({ name }) => !readme.includes(`\`${name}\``))).toEqual([]);
  // The dot stops at a line's end, so `export` and the name must share a line.
  expect(BUILD_SETTINGS.filter(({ name, needed }) => needed && !readme.match(`export.* ${name}=`))).toEqual([]);
});
