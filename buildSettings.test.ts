import { readFileSync } from 'node:fs';
import { BUILD_SETTINGS, buildSettingProblems } from './buildSettings';

const PRODUCTION = {
  EXPO_PUBLIC_PRODUCTION_API_ORIGIN: 'https://api.livoza.example',
  EXPO_PUBLIC_WEB_HOSTS: 'livoza.example',
  EXPO_PUBLIC_PAYMENT_GATEWAY_HOST: 'gateway.example',
  EXPO_PUBLIC_LEGAL_ORIGIN: 'https://livoza.example',
  EXPO_PUBLIC_SUPPORT_EMAIL: 'help@livoza.example',
  EXPO_PUBLIC_PUSH_PROJECT_ID: 'push',
  BUILD_NUMBER: '73',
  GOOGLE_SERVICES_FILE: 'google-services.json',
};

test.each([
  { name: 'nothing set while developing', given: { PATH: '/bin' }, release: false, wrong: [] },
  { name: 'http while developing', given: { EXPO_PUBLIC_API_ORIGIN: 'http://10.0.0.2' }, release: false, wrong: [] },
  { name: 'a misspelt name', given: { EXPO_PUBLIC_API_ORIGN: 'x' }, release: false, wrong: ['EXPO_PUBLIC_API_ORIGN'] },
  { name: 'a release with all it needs', given: PRODUCTION, release: true, wrong: [] },
  {
    name: 'a release that would talk to the local service',
    given: { ...PRODUCTION, EXPO_PUBLIC_PRODUCTION_API_ORIGIN: undefined, EXPO_PUBLIC_WEB_HOSTS: ' ' },
    release: true,
    wrong: ['EXPO_PUBLIC_PRODUCTION_API_ORIGIN', 'EXPO_PUBLIC_WEB_HOSTS'],
  },
  {
    name: 'a release that nobody could write to or hear from',
    given: {
      ...PRODUCTION,
      EXPO_PUBLIC_LEGAL_ORIGIN: '',
      EXPO_PUBLIC_SUPPORT_EMAIL: '',
      EXPO_PUBLIC_PUSH_PROJECT_ID: '',
      GOOGLE_SERVICES_FILE: '',
    },
    release: true,
    wrong: [
      'EXPO_PUBLIC_LEGAL_ORIGIN',
      'EXPO_PUBLIC_SUPPORT_EMAIL',
      'EXPO_PUBLIC_PUSH_PROJECT_ID',
      'GOOGLE_SERVICES_FILE',
    ],
  },
  ...[undefined, '72', '73.5', '2026122501'].map((build) => ({
    name: `a release that no phone takes as an update, or that it can't tell of: ${build}`,
    given: { ...PRODUCTION, BUILD_NUMBER: build },
    release: true,
    wrong: ['BUILD_NUMBER'],
  })),
  {
    name: 'plain http in a release, also as one of a list',
    given: {
      ...PRODUCTION,
      EXPO_PUBLIC_APPROVED_API_ORIGINS: 'https://a.example,ftp://b.example',
      EXPO_PUBLIC_API_ORIGIN: 'http://10.0.0.2',
    },
    release: true,
    wrong: ['EXPO_PUBLIC_APPROVED_API_ORIGINS', 'EXPO_PUBLIC_API_ORIGIN'],
  },
])('$name', ({ given, release, wrong }) => {
  const problems = buildSettingProblems(given, { release });
  expect(problems.map((problem) => problem.match(/[A-Z]+_\w+/)?.[0])).toEqual(wrong);
});

test('the app reads no setting that its build refuses', () => {
  const read = readFileSync('src/config.ts', 'utf8').match(/EXPO_PUBLIC_\w+/g) ?? [];
  expect(buildSettingProblems(Object.fromEntries(read.map((name) => [name, 'x'])), { release: false })).toEqual([]);
});

test('the README lists every setting, and sets those that a release needs', () => {
  const readme = readFileSync('README.md', 'utf8');
  expect(BUILD_SETTINGS.filter(({ name }) => !readme.includes(`\`${name}\``))).toEqual([]);
  expect(BUILD_SETTINGS.filter(({ name, needed }) => needed && !readme.includes(`export ${name}=`))).toEqual([]);
});
