import type { ScrollViewProps } from 'react-native';

/** How a drag over a form treats the keyboard. */
export const FORM_KEYBOARD_DISMISS: ScrollViewProps['keyboardDismissMode'] = 'on-drag';
