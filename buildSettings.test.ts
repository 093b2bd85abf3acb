import { readFileSync } from 'node:fs';
import { BUILD_SETTINGS, buildSettingProblems } from './buildSettings';

test.each([
  {
    name: 'plain http while developing',
    given: { EXPO_PUBLIC_API_ORIGIN: 'http://10.0.0.2' },
    release: false,
    problems: 0,
  },
  { name: 'plain http in a release', given: { EXPO_PUBLIC_API_ORIGIN: 'http://10.0.0.2' }, release: true, problems: 1 },
  {
    name: 'one of a list',
    given: { EXPO_PUBLIC_APPROVED_API_ORIGINS: 'https://a.example,ftp://b.example' },
    release: true,
    problems: 1,
  },
  { name: 'a misspelt name', given: { EXPO_PUBLIC_API_ORIGN: 'https://a.example' }, release: false, problems: 1 },
  { name: 'nothing set', given: { PATH: '/bin' }, release: true, problems: 0 },
])('$name', ({ given, release, problems }) => {
  expect(buildSettingProblems(given, { release })).toHaveLength(problems);
});

test('the README lists every setting', () => {
  const readme = readFileSync('README.md', 'utf8');
  expect(BUILD_SETTINGS.filter(({ name }) => !readme.includes(`\`${name}\``))).toEqual([]);
});
