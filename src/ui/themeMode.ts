import { createStore } from 'zustand/vanilla';
import { keyValueStore } from '../device/keyValueStore';
import { setSystemLook } from '../device/systemLook';

const THEME_MODE_KEY = 'livoza_theme_mode';

export type ThemeMode = 'light' | 'dark' | 'system';

const isThemeMode = (value: unknown): value is ThemeMode => value === 'light' || value === 'dark' || value === 'system';

/** The member's choice; it belongs to the phone, not to an account. */
export const themeMode = createStore<ThemeMode>(() => 'light');

let chosen = false;
let restored: Promise<void> | null = null;

export function setThemeMode(mode: ThemeMode): void {
  chosen = true;
  themeMode.setState(mode, true);
  setSystemLook(mode);
  keyValueStore.setItem(THEME_MODE_KEY, mode).catch(() => {});
}

/** Puts the member's choice back. Each new window needs it: Android begins one with the phone's own look. */
export async function restoreThemeMode(): Promise<void> {
  restored ??= keyValueStore
    .getItem(THEME_MODE_KEY)
    .catch(() => null)
    .then((stored) => {
      // A choice made while the store was read is newer than what it held.
      if (!chosen && isThemeMode(stored)) themeMode.setState(stored, true);
    });
  await restored;
  setSystemLook(themeMode.getState());
}
