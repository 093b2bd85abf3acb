import type { ScrollView, View } from 'react-native';

/** React Native has it, but leaves it out of the types. */
type ContentHolder = ScrollView & { getInnerViewRef: () => View | null };

/** What scrolls, to find the place of its parts by. */
export const scrolledContent = (scroll: ScrollView | null): View | null =>
  (scroll as ContentHolder | null)?.getInnerViewRef() ?? null;
