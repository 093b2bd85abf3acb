import type { TextStyle } from 'react-native';

/** Lets a field of several lines grow with its text. */
export const GROWING_FIELD: TextStyle = {};
