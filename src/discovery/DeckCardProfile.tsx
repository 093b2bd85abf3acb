import { startTransition, useDeferredValue, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { RefreshControl, ScrollView, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useAppTheme } from '../ui/ThemeProvider';
import { tabBarSize, type useTabBarHideOnScroll } from '../ui/tabBarFrame';
import { control } from '../ui/tokens';
import { buildDetailRows, buildTopPills } from './buildProfileCard';
import { SWIPE_OUT_MS } from './DeckCard';
import { ProfileColumn } from './ProfileColumn';
import type { ProfileCard } from './profileCard';

export interface DeckCardProfileProps {
  card: ProfileCard;
  isTop: boolean;
  /** The card above has its first photo: from now on this one may ask the network for its own. */
  mayLoadBeneath: boolean;
  heightUnit: 'm' | 'ft';
  heroBottomClearance: number;
  scrollProps: ReturnType<typeof useTabBarHideOnScroll>['scrollProps'];
  isRefreshing: boolean;
  onRefresh: () => void;
  onHeroSettled: (card: ProfileCard) => void;
  onPhotoError: (userId: number, url: string) => void;
}

/** The profile inside a card of the deck, to be read by scrolling. */
export function DeckCardProfile({
  card,
  isTop,
  mayLoadBeneath,
  heightUnit,
  heroBottomClearance,
  scrollProps,
  isRefreshing,
  onRefresh,
  onHeroSettled,
  onPhotoError,
}: DeckCardProfileProps) {
  const { colors } = useAppTheme();
  const { bottom } = useSafeAreaInsets();
  const list = useRef<ScrollView>(null);
  // Drawn in two pieces, so that no frame takes long: what lies in sight, then what is scrolled to.
  const isWhole = useDeferredValue(true, false);
  const [isHeroSettled, setIsHeroSettled] = useState(false);
  // What a card has once begun to load stays, or its photos would be gone while it leaves.
  const [loadsLowerPhotos, setLoadsLowerPhotos] = useState(false);
  useEffect(() => {
    if (!isTop || !isHeroSettled) return;
    // The card above has the frames until it is out of sight.
    const timer = setTimeout(() => startTransition(() => setLoadsLowerPhotos(true)), SWIPE_OUT_MS);
    return () => clearTimeout(timer);
  }, [isTop, isHeroSettled]);
  useLayoutEffect(() => {
    // It was being read when another card was laid upon it.
    if (isTop) list.current?.scrollTo({ y: 0, animated: false });
  }, [isTop]);
  return (
    <ScrollView
      ref={list}
      showsVerticalScrollIndicator={false}
      refreshControl={
        // Always there: a list that gains one is built anew, and its photos would flash.
        <RefreshControl
          enabled={isTop}
          refreshing={isTop && isRefreshing}
          onRefresh={onRefresh}
          tintColor={colors.accent}
        />
      }
      {...(isTop && scrollProps)}
      style={{ backgroundColor: colors.background }}
      contentContainerStyle={[styles.content, { paddingBottom: tabBarSize(bottom).height + control.action + 40 }]}
    >
      <ProfileColumn
        card={card}
        topPills={buildTopPills(card, { heightUnit, first: 'campus' })}
        rows={buildDetailRows(card)}
        showDistance
        showsAll={isWhole}
        heroBottomClearance={heroBottomClearance}
        loadsHero={isTop || mayLoadBeneath || isHeroSettled}
        loadsLowerPhotos={loadsLowerPhotos}
        onHeroSettled={() => {
          setIsHeroSettled(true);
          onHeroSettled(card);
        }}
        onPhotoError={(url) => onPhotoError(card.id, url)}
      />
    </ScrollView>
  );
}

const styles = StyleSheet.create({ content: { paddingTop: 2 } });
