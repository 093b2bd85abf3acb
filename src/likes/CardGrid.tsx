import { memo, type ReactElement, useState } from 'react';
import { type NativeScrollEvent, RefreshControl, ScrollView, StyleSheet, useWindowDimensions } from 'react-native';
import Animated, { LinearTransition } from 'react-native-reanimated';
import { shallow } from 'zustand/shallow';
import { useTabBarFrame, useTabBarHideOnScroll } from '../ui/tabBarFrame';
import { space } from '../ui/tokens';
import { useReducedMotion } from '../ui/useReducedMotion';

const GAP = space.md;
const WIDEST_CARD = 220;
/** How many rows are drawn beyond the screen in both directions, so that a fast scroll finds its cards drawn. */
const ROWS_AHEAD = 6;

/** Tall enough for what lies over the lower edge to stay off the face. */
const PHOTO_SHAPE = 3 / 4;

export function useCardPhotoSize(): { width: number; height: number } {
  const window = useWindowDimensions();
  const width = Math.min(WIDEST_CARD, Math.floor((window.width - 3 * GAP) / 2));
  return { width, height: Math.round(width / PHOTO_SHAPE) };
}

interface CardGridProps<Card> {
  cards: readonly Card[];
  cardHeight: number;
  /** Stays the same function: a card is drawn again only for its own news. */
  drawCard: (card: Card) => ReactElement;
  isRefreshing: boolean;
  onRefresh: () => void;
}

/**
 * Two columns, of which only the rows near the window are drawn. The cards are placed by hand: a list that puts them
 * into rows would build every card anew behind one that leaves, and their photos would flash.
 */
export function CardGrid<Card extends { entry_id: number }>({
  cards,
  cardHeight,
  drawCard,
  isRefreshing,
  onRefresh,
}: CardGridProps<Card>) {
  const window = useWindowDimensions();
  const tabBar = useTabBarFrame();
  const { scrollProps } = useTabBarHideOnScroll();
  const [topRow, setTopRow] = useState(0);
  // Most visits end without a scroll. The first one adds a row with each of its steps: none of them waits for many.
  const [ahead, setAhead] = useState(0);
  const rowHeight = cardHeight + GAP;
  const first = Math.max(0, topRow - ahead) * 2;
  const end = (topRow + Math.ceil(window.height / rowHeight) + 1 + ahead) * 2;
  const noteScroll = ({ contentOffset }: NativeScrollEvent) => {
    setAhead((rows) => Math.min(ROWS_AHEAD, rows + 1));
    setTopRow(Math.max(0, Math.floor(contentOffset.y / rowHeight)));
  };
  return (
    <ScrollView
      {...scrollProps}
      onScroll={(event) => {
        scrollProps.onScroll(event);
        noteScroll(event.nativeEvent);
      }}
      showsVerticalScrollIndicator={false}
      refreshControl={<RefreshControl refreshing={isRefreshing} onRefresh={onRefresh} />}
      contentContainerStyle={{ height: GAP + Math.ceil(cards.length / 2) * rowHeight + tabBar.height + 28 }}
    >
      {cards.slice(first, end).map((card, offset) => (
        <PlacedCard key={card.entry_id} card={card} index={first + offset} height={cardHeight} drawCard={drawCard} />
      ))}
    </ScrollView>
  );
}

interface PlacedCardProps<Card> extends Pick<CardGridProps<Card>, 'drawCard'> {
  card: Card;
  index: number;
  height: number;
}

function PlacedCardView<Card>({ card, index, height, drawCard }: PlacedCardProps<Card>) {
  const reducedMotion = useReducedMotion();
  const { width } = useCardPhotoSize();
  const place = {
    top: GAP + Math.floor(index / 2) * (height + GAP),
    left: GAP + (index % 2) * (width + GAP),
    width,
    height,
  };
  return (
    <Animated.View layout={reducedMotion ? undefined : LinearTransition.duration(220)} style={[styles.place, place]}>
      {drawCard(card)}
    </Animated.View>
  );
}

/** The service sends the same people again and again: what counts is whether something about them has changed. */
const PlacedCard = memo(PlacedCardView, ({ card: before, ...rest }, { card, ...next }) => {
  return shallow(before, card) && shallow(rest, next);
}) as typeof PlacedCardView;

const styles = StyleSheet.create({ place: { position: 'absolute' } });
