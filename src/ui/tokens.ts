import type { TextStyle, ViewStyle } from 'react-native';
import { FONT } from './fonts';

export const space = { xs: 4, sm: 8, md: 12, lg: 16, xl: 20, xxl: 24, xxxl: 32 } as const;

/** The side gutter of ordinary screens. */
export const GUTTER = space.xl;

export const radius = { chip: 12, row: 16, control: 18, card: 22, hero: 28, pill: 999 } as const;

export const type = {
  display: { fontFamily: FONT.serif, fontSize: 34, lineHeight: 40 },
  name: { fontFamily: FONT.serif, fontSize: 30, lineHeight: 36 },
  title: { fontFamily: FONT.bold, fontSize: 26, lineHeight: 32, letterSpacing: -0.3 },
  heading: { fontFamily: FONT.bold, fontSize: 20, lineHeight: 26 },
  subheading: { fontFamily: FONT.bold, fontSize: 17, lineHeight: 23 },
  body: { fontFamily: FONT.regular, fontSize: 15, lineHeight: 22 },
  bodyStrong: { fontFamily: FONT.bold, fontSize: 15, lineHeight: 22 },
  label: { fontFamily: FONT.medium, fontSize: 13, lineHeight: 18 },
  labelStrong: { fontFamily: FONT.bold, fontSize: 13, lineHeight: 18 },
  caption: { fontFamily: FONT.regular, fontSize: 12, lineHeight: 17 },
  eyebrow: { fontFamily: FONT.bold, fontSize: 11, lineHeight: 14, letterSpacing: 1.2, textTransform: 'uppercase' },
  button: { fontFamily: FONT.bold, fontSize: 16, lineHeight: 21 },
} as const satisfies Record<string, TextStyle>;

const shadow = (shadowColor: string, shadowOpacity: number, shadowRadius: number, height: number, elevation: number) =>
  ({ shadowColor, shadowOpacity, shadowRadius, shadowOffset: { width: 0, height }, elevation }) satisfies ViewStyle;

export const elevation = {
  none: shadow('transparent', 0, 0, 0, 0),
  float: shadow('#1A0F1A', 0.18, 16, 8, 8),
  sheet: shadow('#1A0F1A', 0.22, 24, -6, 16),
} as const;

export const control = { height: 54, heightCompact: 44, icon: 44, action: 60 } as const;

export const motion = { pressScale: 0.97, press: { damping: 18, stiffness: 320, mass: 0.6 }, fade: 240 } as const;

export const INPUT_CURSOR = '#A865A8';
export const INPUT_SELECTION = 'rgba(168,101,168,0.32)';
