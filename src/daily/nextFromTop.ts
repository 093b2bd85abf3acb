import { useState } from 'react';
import type { ScrollView, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { scrolledContent } from '../ui/scrolledContent';
import { space } from '../ui/tokens';

interface Leaving {
  card: View | null;
  /** The card stands below the title, which shows with it. */
  isFirst: boolean;
  /** What takes the card away: then it can't be measured any more. */
  answer: () => void;
}

function createList() {
  let scroller: ScrollView | null = null;
  return {
    hold(view: ScrollView | null) {
      scroller = view;
    },
    leave({ card, isFirst, answer }: Leaving, inset: number) {
      const content = scrolledContent(scroller);
      if (!card || !content) return answer();
      const showNext = (_x: number, top: number) => {
        scroller?.scrollTo({ y: isFirst ? 0 : top - inset - space.sm, animated: false });
        answer();
      };
      card.measureLayout(content, showNext, answer);
    },
  };
}

/** Has the person after an answered one seen from the top, and not answered by a second tap. */
export function useNextFromTop() {
  const inset = useSafeAreaInsets().top;
  const [list] = useState(createList);
  return { hold: list.hold, leave: (leaving: Leaving) => list.leave(leaving, inset) };
}
