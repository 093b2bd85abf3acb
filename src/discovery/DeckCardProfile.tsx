import { useState } from 'react';
import { RefreshControl, ScrollView, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useAppTheme } from '../ui/ThemeProvider';
import { tabBarSize, type useTabBarHideOnScroll } from '../ui/tabBarFrame';
import { control } from '../ui/tokens';
import { buildDetailRows, buildTopPills } from './buildProfileCard';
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
  const [isHeroSettled, setIsHeroSettled] = useState(false);
  return (
    <ScrollView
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
        heroBottomClearance={heroBottomClearance}
        loadsHero={isTop || mayLoadBeneath}
        loadsLowerPhotos={isTop && isHeroSettled}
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
