export interface ThemeColors {
  background: string;
  surface: string;
  surfaceElevated: string;
  surfaceAccent: string;
  surfaceMuted: string;
  text: string;
  textMuted: string;
  textSoft: string;
  accent: string;
  accentMuted: string;
  accentSoft: string;
  onAccent: string;
  gold: string;
  border: string;
  inputBg: string;
  danger: string;
  warning: string;
  success: string;
  info: string;
  shadow: string;
  scrim: string;
  gradientStart: string;
  gradientEnd: string;
}

export interface AppTheme {
  isDark: boolean;
  colors: ThemeColors;
}

const darkColors: ThemeColors = {
  background: '#050505',
  surface: '#151020',
  surfaceElevated: '#1C1628',
  surfaceAccent: 'rgba(179,102,179,0.12)',
  surfaceMuted: '#1C1628',
  text: '#F8F6F8',
  textMuted: '#9A8A9A',
  textSoft: '#C8B8C8',
  accent: '#B366B3',
  accentMuted: '#9A6B9A',
  accentSoft: 'rgba(179,102,179,0.20)',
  onAccent: '#FFFFFF',
  gold: '#D4AF37',
  border: '#2A2034',
  inputBg: '#151020',
  danger: '#E04545',
  warning: '#D4AF37',
  success: '#5B9A6A',
  info: '#C98AC9',
  shadow: 'rgba(0,0,0,0.5)',
  scrim: 'rgba(0,0,0,0.7)',
  gradientStart: '#050505',
  gradientEnd: '#1C1628',
};

const lightColors: ThemeColors = {
  background: '#F8F6F8',
  surface: '#FFFFFF',
  surfaceElevated: '#FFFFFF',
  surfaceAccent: 'rgba(154,87,154,0.07)',
  surfaceMuted: '#EFE8EF',
  text: '#1A0F1A',
  textMuted: '#6A5A6A',
  textSoft: '#4A3A4A',
  accent: '#9A579A',
  accentMuted: '#7A4A7A',
  accentSoft: 'rgba(154,87,154,0.10)',
  onAccent: '#FFFFFF',
  gold: '#C69A30',
  border: '#E8E0E8',
  inputBg: '#F0E8F0',
  danger: '#D03030',
  warning: '#C69A30',
  success: '#4E8A5C',
  info: '#7A4A7A',
  shadow: 'rgba(26,15,26,0.12)',
  scrim: 'rgba(26,15,26,0.45)',
  gradientStart: '#F8F6F8',
  gradientEnd: '#F8F6F8',
};

const darkTheme: AppTheme = { isDark: true, colors: darkColors };
const lightTheme: AppTheme = { isDark: false, colors: lightColors };

export const getTheme = (scheme: string): AppTheme => (scheme === 'light' ? lightTheme : darkTheme);
