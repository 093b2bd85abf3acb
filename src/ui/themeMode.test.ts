import { keyValueStore } from '../device/keyValueStore';

const KEY = 'livoza_theme_mode';

/** As after a start of the app: the module has read nothing yet. */
const startWith = async (stored: string) => {
  await keyValueStore.setItem(KEY, stored);
  jest.resetModules();
  return require('./themeMode') as typeof import('./themeMode');
};

test.each([
  { stored: 'dark', shown: 'dark', alerts: 'dark' },
  { stored: 'system', shown: 'system', alerts: 'light dark' },
  { stored: 'Dark', shown: 'light', alerts: 'light' },
])('a start with "$stored" in the store shows the mode "$shown", and the phone’s alerts with it', async (start) => {
  const { restoreThemeMode, themeMode } = await startWith(start.stored);
  await restoreThemeMode();
  expect(themeMode.getState()).toBe(start.shown);
  expect(document.documentElement.style.colorScheme).toBe(start.alerts);
  document.documentElement.style.colorScheme = '';
  await restoreThemeMode();
  expect(document.documentElement.style.colorScheme).toBe(start.alerts);
});

test('a choice made while the store is still being read stays', async () => {
  const { restoreThemeMode, setThemeMode, themeMode } = await startWith('dark');
  const restored = restoreThemeMode();
  setThemeMode('light');
  await restored;
  expect(themeMode.getState()).toBe('light');
  expect(await keyValueStore.getItem(KEY)).toBe('light');
});
