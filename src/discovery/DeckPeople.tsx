import { useEffect, useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { profilePhotoFrameHeight } from '../ui/profilePhotoFrame';
import { tabBarSize, useTabBarHideOnScroll } from '../ui/tabBarFrame';
import { DeckActions } from './DeckActions';
import type { SwipeDirection } from './DeckCard';
import { DeckStage, type DeckStageHandle } from './DeckStage';
import { dropFailedPhoto } from './deckLoading';
import type { Deck } from './deckState';
import { swipeCard } from './deckSwipes';
import type { ProfileCard } from './profileCard';
import { useOpenChat } from './swipeNews';
import { useUpcomingHeroes } from './useUpcomingHeroes';

const CLEARANCE_MARGIN = 12;
/** The part of the photo's height by which the name may be lifted: any further, it would lie on the face. */
const MOST_CLEARANCE = 0.35;

interface DeckPeopleProps {
  deck: Deck;
  /** At least one. */
  cards: readonly ProfileCard[];
  heightUnit: 'm' | 'ft';
  /** What stands above the cards can be put away, and gives the name its room back. */
  isNoticePassing: boolean;
  isRefreshing: boolean;
  onRefresh: () => void;
}

/** The cards, with the two buttons over them. */
export function DeckPeople({ deck, cards, heightUnit, isNoticePassing, isRefreshing, onRefresh }: DeckPeopleProps) {
  const { width } = useWindowDimensions();
  const { bottom } = useSafeAreaInsets();
  const openChat = useOpenChat();
  const stage = useRef<DeckStageHandle>(null);
  const lean = useSharedValue(0);
  const { scrollProps, resetTabBar } = useTabBarHideOnScroll();
  const { isHeroSettled, noteHero } = useUpcomingHeroes(cards);
  const [frameTop, setFrameTop] = useState<number | null>(null);
  const [barTop, setBarTop] = useState<number | null>(null);
  /** Whose name has been scrolled into sight. */
  const [namedId, setNamedId] = useState<number>();

  const topId = cards[0]?.id;
  useEffect(() => {
    // Each card begins at its top, with the bar in sight, also one that comes back.
    setNamedId(undefined);
    if (topId) resetTabBar();
  }, [topId, resetTabBar]);

  const heroHeight = profilePhotoFrameHeight(width);
  const covered =
    frameTop === null || barTop === null ? 0 : Math.round(frameTop + 2 + heroHeight - barTop + CLEARANCE_MARGIN);
  const isNameLifted = !isNoticePassing || covered <= heroHeight * MOST_CLEARANCE;
  // The buttons sink with the tab bar, which hides from a reader.
  const scrollToName = covered - tabBarSize(bottom).height;
  const swipe = (swiped: ProfileCard, direction: SwipeDirection) => {
    swipeCard(deck, swiped, direction === 1 ? 'like' : 'pass', openChat);
  };
  return (
    <>
      <View
        style={[styles.stage, { minHeight: tabBarSize(bottom).height }]}
        onLayout={({ nativeEvent }) => setFrameTop(nativeEvent.layout.y)}
      >
        <DeckStage
          ref={stage}
          cards={cards}
          lean={lean}
          onSwipe={swipe}
          mayLoadBeneath={isHeroSettled}
          heightUnit={heightUnit}
          heroBottomClearance={isNameLifted ? Math.max(0, covered) : 0}
          scrollProps={{
            ...scrollProps,
            onScroll: (event) => {
              scrollProps.onScroll(event);
              if (!isNameLifted) setNamedId(event.nativeEvent.contentOffset.y >= scrollToName ? topId : undefined);
            },
          }}
          isRefreshing={isRefreshing}
          onRefresh={onRefresh}
          onHeroSettled={noteHero}
          onPhotoError={(userId, url) => void dropFailedPhoto(deck, userId, url)}
        />
      </View>
      <DeckActions
        lean={lean}
        isShown={isNameLifted || namedId === topId}
        onPress={(direction) => stage.current?.sendOff(direction)}
        onTop={setBarTop}
      />
    </>
  );
}

const styles = StyleSheet.create({ stage: { flex: 1 } });
