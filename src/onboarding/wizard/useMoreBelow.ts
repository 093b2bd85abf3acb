import { useRef, useState } from 'react';
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { space } from '../../ui/tokens';

/** The height from which on something below is worth telling of: less is the room that ends every step. */
const WORTH_TELLING = space.xxxl;

/** Whether a step goes on below what can be seen of it; `page` names the step. */
export function useMoreBelow(page: string) {
  const measured = useRef({ page, room: 0, content: 0, scrolled: 0 });
  const [pageWithMore, setPageWithMore] = useState<string | null>(null);
  const measure = (change: { room?: number; content?: number; scrolled?: number }) => {
    const before = measured.current.page === page ? measured.current : { room: 0, content: 0, scrolled: 0 };
    const now = { ...before, ...change, page };
    measured.current = now;
    const isMore = now.room > 0 && now.content - now.room - now.scrolled > WORTH_TELLING;
    setPageWithMore(isMore ? page : null);
  };
  return {
    hasMore: pageWithMore === page,
    scrollProps: {
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => measure({ room: nativeEvent.layout.height }),
      onContentSizeChange: (_width: number, height: number) => measure({ content: height }),
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
        measure({ scrolled: nativeEvent.contentOffset.y }),
      scrollEventThrottle: 100,
    },
  };
}
