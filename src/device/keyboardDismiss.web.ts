import type { ScrollViewProps } from 'react-native';

/** A browser scrolls a field into view by itself: taken for a drag, that would take the focus from the field. */
export const FORM_KEYBOARD_DISMISS: ScrollViewProps['keyboardDismissMode'] = 'none';
