import type { TextStyle } from 'react-native';
import { type } from './tokens';

const LONG_TITLE = 20;

/** A long title of a bar is smaller, and then whole on its two lines. */
export const barTitle = ({ length }: string): TextStyle =>
  length > LONG_TITLE ? { ...type.subheading, fontSize: 15, lineHeight: 19 } : type.subheading;
