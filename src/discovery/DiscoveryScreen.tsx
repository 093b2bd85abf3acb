import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { getProfileCompletionState } from '../answers/profileCompletion';
import { retryQueuedProfilePhotos } from '../media/photoQueue';
import { getProfilePhotoQueueSnapshot } from '../media/photoQueueNews';
import type { FeedCriteria } from '../services/api/feedApi';
import type { UserProfile } from '../services/profileRecords';
import { ActionSheet } from '../ui/ActionSheet';
import { ProfileSkeleton } from '../ui/ProfileSkeleton';
import { useAppTheme } from '../ui/ThemeProvider';
import { DeckPeople } from './DeckPeople';
import { DiscoveryHeader } from './DiscoveryHeader';
import { DiscoveryNotices } from './DiscoveryNotices';
import { Incomplete, Nobody, Paused, Searching } from './DiscoveryStates';
import { changeCriteria } from './deckLoading';
import { followNews, refreshReadiness, visitDeck } from './deckReadiness';
import { blockCard, setCardAside } from './deckSafety';
import { shownCards } from './deckState';
import { selectDeckView } from './deckView';
import { openDiscoveryDeck } from './discoveryDeck';
import type { ProfileCard } from './profileCard';
import { rewindLastSwipe } from './swipeUndo';
import { useHowItWorks } from './useHowItWorks';
import { type SaveProfile, useLocationBanner } from './useLocationBanner';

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
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const [deck] = useState(() =>
    openDiscoveryDeck({ criteriaKey: discoveryCriteriaKey, maxDistance, filters: feedFilters }),
  );
  const state = useStore(deck.state);
  const cards = shownCards(state);
  const [card] = cards;
  const view = selectDeckView(state);
  const { isShown: isExplained, dismiss } = useHowItWorks();
  const location = useLocationBanner(userProfile, isFocused, onSaveProfile);
  /** Whom the open sheet is about: another card may be on top by now, or none. */
  const [asked, setAsked] = useState<ProfileCard | null>(null);

  useEffect(() => followNews(deck), [deck]);
  useEffect(() => {
    changeCriteria(deck, { criteriaKey: discoveryCriteriaKey, maxDistance, filters: feedFilters });
  }, [deck, feedFilters, maxDistance, discoveryCriteriaKey]);
  useEffect(() => (isFocused ? visitDeck(deck) : undefined), [deck, isFocused]);

  const pull = { isRefreshing: state.isRefreshing, onRefresh: () => void refreshReadiness(deck) };
  const rewind = () => rewindLastSwipe(deck);
  const openPreferences = () => navigation.navigate('DiscoveryPreferences');
  const openPrivacy = () => navigation.navigate('PrivacySafety');
  const openProfile = () => {
    retryQueuedProfilePhotos().catch(() => {});
    navigation.navigate('Home', { screen: 'Profile' });
  };
  const missing = () =>
    getProfileCompletionState(userProfile ?? {}, getProfilePhotoQueueSnapshot()).missingItems.map(({ label }) => label);

  const onExplained = isExplained && state.canInteract ? dismiss : null;
  const isNobody = view === 'empty' || view === 'incomplete';
  const notices = view !== 'paused' && view !== 'checking' && (
    <DiscoveryNotices
      location={view === 'searching' ? null : location}
      onExplained={onExplained}
      relaxation={view === 'card' ? state.relaxation : null}
      cardId={card?.id}
      scrollsAlong={isNobody}
    />
  );
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <DiscoveryHeader
        controls={
          view === 'card' && card
            ? {
                onRewind: state.canRewind ? rewind : null,
                song: card.song,
                isFocused,
                onPreferences: openPreferences,
                onSafety: () => setAsked(card),
                onPrivacy: openPrivacy,
              }
            : undefined
        }
      />
      {!isNobody && notices}
      {view === 'paused' && <Paused until={state.privacy?.paused_until ?? ''} onPrivacy={openPrivacy} />}
      {view === 'incomplete' && (
        <Incomplete notices={notices} missing={missing()} onOpenProfile={openProfile} {...pull} />
      )}
      {(view === 'checking' || view === 'loading') && (
        <View style={styles.skeleton}>
          <ProfileSkeleton
            label={view === 'checking' ? 'Checking your profile visibility' : 'Finding people near you'}
          />
        </View>
      )}
      {view === 'searching' && <Searching />}
      {view === 'empty' && (
        <Nobody notices={notices} problem={state.problem} onPreferences={openPreferences} {...pull} />
      )}
      {view === 'card' && (
        <DeckPeople
          deck={deck}
          cards={cards}
          heightUnit={heightDisplayUnit}
          isNoticePassing={Boolean(location || onExplained)}
          {...pull}
        />
      )}
      {asked && (
        <ActionSheet
          visible
          title="What would you like to do?"
          actions={[
            { label: `Block ${asked.name}`, icon: 'ban-outline', onPress: () => void blockCard(deck, asked) },
            {
              label: `Report ${asked.name}`,
              icon: 'flag-outline',
              onPress: () => {
                setCardAside(deck, asked);
                navigation.navigate('SOSReport', {
                  reportedUserId: asked.id,
                  reportedUserName: asked.name,
                  hasSong: asked.song !== null,
                });
              },
            },
          ]}
          onClose={() => setAsked(null)}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  // As a card of the deck.
  skeleton: { flex: 1, paddingTop: 2, overflow: 'hidden' },
});
