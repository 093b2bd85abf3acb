import { type Ref, startTransition, useDeferredValue, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';
import { announce } from '../device/accessibility';
import { haptic } from '../ui/haptic';
import { DeckCard, type Departure, SWIPE_OUT_MS, type SwipeDirection } from './DeckCard';
import { DeckCardProfile, type DeckCardProfileProps } from './DeckCardProfile';
import type { ProfileCard } from './profileCard';

export interface DeckStageHandle {
  /** What a button does. A second press while the card is on its way is meant for that card, too. */
  sendOff(direction: SwipeDirection): void;
}

interface DeckStageProps extends Omit<DeckCardProfileProps, 'card' | 'isTop'> {
  ref: Ref<DeckStageHandle>;
  /** The first one is on top. */
  cards: readonly ProfileCard[];
  lean: SharedValue<number>;
  onSwipe: (card: ProfileCard, direction: SwipeDirection) => void;
}

interface Leaving {
  card: ProfileCard;
  departure: Departure;
}

/**
 * The top card with the next one complete beneath it. A swiped card stays until it is out of sight, although the deck
 * has forgotten it; only then is another one drawn, so that no frame of its way is lost.
 */
export function DeckStage({ ref, cards, lean, onSwipe, ...profile }: DeckStageProps) {
  const [sentOff, setSentOff] = useState<Leaving | null>(null);
  const [lastDirection, setLastDirection] = useState<SwipeDirection | null>(null);
  const [top, next] = cards;
  // The first screen shows the top card alone: whoever lies beneath it is drawn in the moments after.
  const isNextDue = useDeferredValue(true, false);
  // It may be back on top before it was out of sight.
  const isBack = sentOff?.card.id === top?.id;
  const leaving = isBack ? null : sentOff;
  const isOnItsWay = useRef(false);

  useEffect(() => {
    if (!sentOff) return;
    isOnItsWay.current = true;
    const timer = setTimeout(() => {
      // A busy phone is late with the card beneath: until then, a press must count for the one on top.
      isOnItsWay.current = false;
      // In pieces: a finger that is down already must not wait for the card beneath.
      startTransition(() => setSentOff(null));
    }, SWIPE_OUT_MS);
    return () => clearTimeout(timer);
  }, [sentOff]);

  const sendOff = (card: ProfileCard, departure: Departure) => {
    if (departure.direction === 1) haptic.tap();
    else haptic.soft();
    setSentOff({ card, departure });
    setLastDirection(departure.direction);
    onSwipe(card, departure.direction);
    if (next) announce(next.age ? `${next.name}, ${next.age}` : next.name);
  };
  useImperativeHandle(ref, () => ({
    sendOff(direction) {
      if (top && !(leaving && isOnItsWay.current)) sendOff(top, { direction, speed: null });
    },
  }));

  const layers = [
    next && isNextDue && !leaving && { card: next, place: 'next' as const },
    top && { card: top, place: 'top' as const },
    leaving && { card: leaving.card, place: 'leaving' as const },
  ].filter((layer) => !!layer);
  return (
    <View style={styles.stage}>
      {layers.map(({ card, place }) => (
        <DeckCard
          key={card.id}
          place={place}
          departure={place === 'leaving' ? (leaving?.departure ?? null) : null}
          entersFrom={lastDirection}
          lean={lean}
          onThrown={(departure) => sendOff(card, departure)}
        >
          <DeckCardProfile card={card} isTop={place === 'top'} {...profile} />
        </DeckCard>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ stage: { flex: 1 } });
