import { useState } from 'react';
import type { LayoutChangeEvent, ScrollView } from 'react-native';

function createList() {
  let view: Pick<ScrollView, 'scrollTo'> | null = null;
  let start = 0;
  return {
    hold(scroller: Pick<ScrollView, 'scrollTo'> | null) {
      view = scroller;
    },
    placeCards({ nativeEvent }: LayoutChangeEvent) {
      start = nativeEvent.layout.y;
    },
    leaveCard(top: number) {
      view?.scrollTo({ y: start + top, animated: false });
    },
  };
}

/** Whoever takes the place of an answered person is seen from the top, and not answered by a second tap. */
export function useNextFromTop() {
  const [list] = useState(createList);
  return list;
}
