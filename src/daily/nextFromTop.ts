import { useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { space } from '../ui/tokens';

interface Leaving {
  card: View | null;
  /** The card stands below the title, which shows with it. */
  isFirst: boolean;
  /** What takes the card away: then it can't be measured any more. */
  answer: () => void;
}

function createList() {
  let scroller: Pick<ScrollView, 'scrollTo'> | null = null;
  let offset = 0;
  return {
    hold(view: Pick<ScrollView, 'scrollTo'> | null) {
      scroller = view;
    },
    follow({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
      offset = nativeEvent.contentOffset.y;
    },
    leave({ card, isFirst, answer }: Leaving, inset: number) {
      if (!card) return answer();
      card.measureInWindow((_x, top) => {
        scroller?.scrollTo({ y: isFirst ? 0 : offset + top - inset - space.sm, animated: false });
        answer();
      });
    },
  };
}

/** Has the person after an answered one seen from the top, and not answered by a second tap. */
export function useNextFromTop() {
  const inset = useSafeAreaInsets().top;
  const [list] = useState(createList);
  return { hold: list.hold, follow: list.follow, leave: (leaving: Leaving) => list.leave(leaving, inset) };
}
