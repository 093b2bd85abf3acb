import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { getProfilePhotoQueueSnapshot, retryQueuedProfilePhotos } from '../media/photoQueue';
import { getProfileCompletionState } from '../onboarding/profileCompletion';
import type { FeedCriteria } from '../services/matchingApi';
import type { UserProfile } from '../services/profileRecords';
import { ActionSheet } from '../ui/ActionSheet';
import { profilePhotoFrameHeight } from '../ui/profilePhotoFrame';
import { useAppTheme } from '../ui/ThemeProvider';
import { tabBarSize, useTabBarHideOnScroll } from '../ui/tabBarFrame';
import { DeckActions } from './DeckActions';
import type { SwipeDirection } from './DeckCard';
import { DeckStage, type DeckStageHandle } from './DeckStage';
import { DiscoveryHeader } from './DiscoveryHeader';
import { DiscoveryNotices } from './DiscoveryNotices';
import { DeckSkeleton, Incomplete, Nobody, Paused, Searching } from './DiscoveryStates';
import { changeCriteria, dropFailedPhoto } from './deckLoading';
import { followNews, refreshReadiness, visitDeck } from './deckReadiness';
import { shownCards } from './deckState';
import { blockCard, rewindLastSwipe, setReportedCardAside, swipeCard } from './deckSwipes';
import { selectDeckView } from './deckView';
import { openDiscoveryDeck } from './discoveryDeck';
import type { ProfileCard } from './profileCard';
import { useOpenChat } from './swipeNews';
import { useHowItWorks } from './useHowItWorks';
import { type SaveProfile, useLocationBanner } from './useLocationBanner';
import { useUpcomingHeroes } from './useUpcomingHeroes';

export interface DiscoveryScreenProps {
  userProfile: UserProfile | null;
  onSaveProfile: SaveProfile;
  /** Kilometres; 0 for no limit. */
  maxDistance: number;
  heightDisplayUnit: 'm' | 'ft';
  feedFilters: FeedCriteria;
  /** Changes whenever other people are wanted. */
  discoveryCriteriaKey: string;
}

const CLEARANCE_MARGIN = 12;
/** Of the photo's height. Lifted any further, the name would lie on the face; then it waits below to be scrolled to. */
const MOST_CLEARANCE = 0.35;

/** The For You tab: people, one at a time. */
export function DiscoveryScreen({
  userProfile,
  onSaveProfile,
  maxDistance,
  heightDisplayUnit,
  feedFilters,
  discoveryCriteriaKey,
}: DiscoveryScreenProps) {
  const { colors } = useAppTheme();
  const { width } = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const openChat = useOpenChat();
  const [deck] = useState(() =>
    openDiscoveryDeck({ criteriaKey: discoveryCriteriaKey, maxDistance, filters: feedFilters }),
  );
  const state = useStore(deck.state);
  const cards = shownCards(state);
  const [card] = cards;
  const view = selectDeckView(state);
  const stage = useRef<DeckStageHandle>(null);
  const lean = useSharedValue(0);
  const { scrollProps, resetTabBar } = useTabBarHideOnScroll();
  const { isHeroSettled, noteHero } = useUpcomingHeroes(cards);
  const { isShown: isExplained, dismiss } = useHowItWorks();
  const location = useLocationBanner(userProfile, isFocused, onSaveProfile);
  const [isSheetOpen, setIsSheetOpen] = useState(false);
  const [frameTop, setFrameTop] = useState<number | null>(null);
  const [barTop, setBarTop] = useState<number | null>(null);

  useEffect(() => followNews(deck), [deck]);
  useEffect(() => {
    deck.memory.filters = feedFilters;
    deck.state.setState({ maxDistance });
    changeCriteria(deck, discoveryCriteriaKey);
  }, [deck, feedFilters, maxDistance, discoveryCriteriaKey]);
  useEffect(() => (isFocused ? visitDeck(deck) : undefined), [deck, isFocused]);

  const heroHeight = profilePhotoFrameHeight(width);
  const covered =
    frameTop === null || barTop === null ? 0 : Math.round(frameTop + 2 + heroHeight - barTop + CLEARANCE_MARGIN);
  const heroBottomClearance = covered > heroHeight * MOST_CLEARANCE ? 0 : Math.max(0, covered);
  const swipe = (swiped: ProfileCard, direction: SwipeDirection) => {
    // The next card begins at its top, with the bar in sight.
    resetTabBar();
    swipeCard(deck, swiped, direction === 1 ? 'like' : 'pass', openChat);
  };
  const pull = { isRefreshing: state.isRefreshing, onRefresh: () => void refreshReadiness(deck) };
  const openPreferences = () => navigation.navigate('DiscoveryPreferences');
  const openPrivacy = () => navigation.navigate('PrivacySafety');
  const openProfile = () => {
    retryQueuedProfilePhotos().catch(() => {});
    navigation.navigate('Home', { screen: 'Profile' });
  };
  const missing = () =>
    getProfileCompletionState(userProfile ?? {}, getProfilePhotoQueueSnapshot()).missingItems.map(({ label }) => label);

  const notices = view !== 'paused' && view !== 'checking' && (
    <DiscoveryNotices
      location={view === 'searching' ? null : location}
      onExplained={isExplained && state.canInteract ? dismiss : null}
      relaxation={view === 'card' ? state.relaxation : null}
    />
  );
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <DiscoveryHeader
        controls={
          view === 'card' && card
            ? {
                onRewind: state.canRewind ? () => rewindLastSwipe(deck) : null,
                song: card.song,
                isFocused,
                onPreferences: openPreferences,
                onSafety: () => setIsSheetOpen(true),
                onPrivacy: openPrivacy,
              }
            : undefined
        }
      />
      {notices}
      {view === 'paused' && <Paused until={state.privacy?.paused_until ?? ''} onPrivacy={openPrivacy} />}
      {view === 'incomplete' && <Incomplete missing={missing()} onOpenProfile={openProfile} {...pull} />}
      {view === 'checking' && <DeckSkeleton label="Finding people near you" />}
      {view === 'searching' && <Searching />}
      {view === 'empty' && <Nobody message={state.message} onPreferences={openPreferences} {...pull} />}
      {view === 'card' && (
        <>
          <View
            style={[styles.stage, { minHeight: tabBarSize(insets.bottom).height }]}
            onLayout={({ nativeEvent }) => setFrameTop(nativeEvent.layout.y)}
          >
            <DeckStage
              ref={stage}
              cards={cards}
              lean={lean}
              onSwipe={swipe}
              mayLoadBeneath={isHeroSettled}
              heightUnit={heightDisplayUnit}
              heroBottomClearance={heroBottomClearance}
              scrollProps={scrollProps}
              onHeroSettled={noteHero}
              onPhotoError={(userId, url) => void dropFailedPhoto(deck, userId, url)}
              {...pull}
            />
          </View>
          <DeckActions
            lean={lean}
            isShown={frameTop === null || barTop === null || frameTop < barTop}
            onPress={(direction) => stage.current?.sendOff(direction)}
            onTop={setBarTop}
          />
        </>
      )}
      {card && (
        <ActionSheet
          visible={isSheetOpen}
          title="What would you like to do?"
          actions={[
            { label: `Block ${card.name}`, icon: 'ban-outline', onPress: () => void blockCard(deck, card) },
            {
              label: `Report ${card.name}`,
              icon: 'flag-outline',
              onPress: () => {
                setReportedCardAside(deck, card);
                navigation.navigate('SOSReport', {
                  reportedUserId: card.id,
                  reportedUserName: card.name,
                  hasSong: card.song !== null,
                });
              },
            },
          ]}
          onClose={() => setIsSheetOpen(false)}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1 }, stage: { flex: 1 } });
