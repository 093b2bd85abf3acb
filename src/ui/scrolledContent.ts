import type { ScrollView, View } from 'react-native';

/** React Native has it, but leaves it out of the types. */
type ContentHolder = ScrollView & { getInnerViewRef: () => View | null };

/**
 * What scrolls, to find the place of its parts by. Their place in the window says less: React Native counts it from below
 * the phone's status bar, which the app lies under.
 */
export const scrolledContent = (scroll: ScrollView | null): View | null =>
  (scroll as ContentHolder | null)?.getInnerViewRef() ?? null;
