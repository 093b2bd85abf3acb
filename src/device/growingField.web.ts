import type { TextStyle } from 'react-native';

export const GROWING_FIELD = { fieldSizing: 'content' } as TextStyle;
