import { createContext, type ReactNode, use, useEffect } from 'react';
import { Appearance, useColorScheme } from 'react-native';
import { useStore } from 'zustand';
import { restoreThemeMode, setThemeMode, type ThemeMode, themeMode } from './themeMode';
import { type AppTheme, getTheme } from './themes';

export interface ThemeModeState {
  mode: ThemeMode;
  setMode: (mode: ThemeMode) => void;
  theme: AppTheme;
  resolvedScheme: 'light' | 'dark';
}

const ThemeContext = createContext<ThemeModeState | null>(null);

interface ThemeProviderProps {
  /** The subtree always shows this palette and can't change the member's choice. */
  lockedMode?: 'light' | 'dark';
  children: ReactNode;
}

export function ThemeProvider({ lockedMode, children }: ThemeProviderProps) {
  const phoneScheme = useColorScheme();
  const chosenMode = useStore(themeMode);
  useEffect(() => {
    if (!lockedMode) void restoreThemeMode();
  }, [lockedMode]);

  const mode = lockedMode ?? chosenMode;
  const resolvedScheme = resolveScheme(mode, phoneScheme);
  return (
    <ThemeContext
      value={{ mode, setMode: lockedMode ? () => {} : setThemeMode, theme: getTheme(resolvedScheme), resolvedScheme }}
    >
      {children}
    </ThemeContext>
  );
}

const resolveScheme = (mode: ThemeMode, phoneScheme: string | null | undefined): 'light' | 'dark' => {
  if (mode !== 'system') return mode;
  return phoneScheme === 'light' ? 'light' : 'dark';
};

/** Most components ask for it: none of them listens to the phone by itself, the provider does it for all. */
export const useThemeMode = (): ThemeModeState => use(ThemeContext) ?? phoneTheme();

/** Outside any provider. */
function phoneTheme(): ThemeModeState {
  const resolvedScheme = resolveScheme('system', Appearance.getColorScheme());
  return { mode: 'system', setMode: () => {}, theme: getTheme(resolvedScheme), resolvedScheme };
}

export const useAppTheme = (): AppTheme => useThemeMode().theme;
