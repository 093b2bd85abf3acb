import { useRef, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import type { MatchSummary } from '../services/matchingApi';
import { inHeldOrder } from './matchListRules';

const AT_TOP = 8;

/**
 * Rows change places only while the list rests at its top: none slips away from under a finger or out of sight of who
 * reads further down.
 */
export function useHeldOrder(matches: readonly MatchSummary[]) {
  const [heldIds, setHeldIds] = useState<readonly number[] | null>(null);
  const hold = useRef({ isTouched: false, isScrolled: false });
  const shown = heldIds ? inHeldOrder(matches, heldIds) : matches;

  const note = (change: Partial<typeof hold.current>) => {
    Object.assign(hold.current, change);
    const isHeld = hold.current.isTouched || hold.current.isScrolled;
    if (isHeld === (heldIds !== null)) return;
    setHeldIds(isHeld ? shown.map(({ match_id }) => match_id) : null);
  };
  const release = () => note({ isTouched: false });
  return {
    shown,
    holdProps: { onTouchStart: () => note({ isTouched: true }), onTouchEnd: release, onTouchCancel: release },
    noteScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
      note({ isScrolled: nativeEvent.contentOffset.y > AT_TOP }),
  };
}
