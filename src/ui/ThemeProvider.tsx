import { createContext, type ReactNode, use, useEffect, useRef, useState } from 'react';
import { useColorScheme } from 'react-native';
import { keyValueStore } from '../device/keyValueStore';
import { type AppTheme, getTheme } from './themes';

const THEME_MODE_KEY = 'livoza_theme_mode';

export type ThemeMode = 'light' | 'dark' | 'system';

export interface ThemeModeState {
  mode: ThemeMode;
  setMode: (mode: ThemeMode) => void;
  theme: AppTheme;
  resolvedScheme: 'light' | 'dark';
}

const ThemeContext = createContext<ThemeModeState | null>(null);

const isThemeMode = (value: unknown): value is ThemeMode => value === 'light' || value === 'dark' || value === 'system';

interface ThemeProviderProps {
  initialMode?: ThemeMode;
  /** The subtree always shows this palette and can't change the member's choice. */
  lockedMode?: 'light' | 'dark';
  children: ReactNode;
}

export function ThemeProvider({ initialMode = 'light', lockedMode, children }: ThemeProviderProps) {
  const phoneScheme = useColorScheme();
  const [held, setHeld] = useState<ThemeMode>(lockedMode ?? initialMode);
  const chosen = useRef(false);

  useEffect(() => {
    if (lockedMode) return;
    let shown = true;
    void keyValueStore.getItem(THEME_MODE_KEY).then(
      (stored) => {
        // A choice made while the store was read is newer than what it held.
        if (shown && !chosen.current && isThemeMode(stored)) setHeld(stored);
      },
      () => {},
    );
    return () => {
      shown = false;
    };
  }, [lockedMode]);

  const setMode = (mode: ThemeMode) => {
    if (lockedMode) return;
    chosen.current = true;
    setHeld(mode);
    keyValueStore.setItem(THEME_MODE_KEY, mode).catch(() => {});
  };

  const mode = lockedMode ?? held;
  const resolvedScheme = resolveScheme(mode, phoneScheme);
  return (
    <ThemeContext value={{ mode, setMode, theme: getTheme(resolvedScheme), resolvedScheme }}>{children}</ThemeContext>
  );
}

const resolveScheme = (mode: ThemeMode, phoneScheme: string | null | undefined): 'light' | 'dark' => {
  if (mode !== 'system') return mode;
  return phoneScheme === 'light' ? 'light' : 'dark';
};

export function useThemeMode(): ThemeModeState {
  const provided = use(ThemeContext);
  const phoneScheme = useColorScheme();
  if (provided) return provided;
  const resolvedScheme = resolveScheme('system', phoneScheme);
  return { mode: 'system', setMode: () => {}, theme: getTheme(resolvedScheme), resolvedScheme };
}

export const useAppTheme = (): AppTheme => useThemeMode().theme;
