import { getPrivacyStatusSnapshot } from '../services/api/privacyApi';
import { getProfileStatusBundleSnapshot } from '../services/api/statusBundle';
import { loadInitialDiscoveryCache } from './deckLoading';
import { createDeck, type Deck, type DeckSearch, shownCards } from './deckState';

/** A deck for one screen, filled from what the phone kept. */
export function openDiscoveryDeck({ criteriaKey, maxDistance, filters }: DeckSearch): Deck {
  const { swipedIds, ...kept } = loadInitialDiscoveryCache(criteriaKey);
  // Whoever can't be shown isn't held either: the service would leave them out of the next page.
  const cards = shownCards({ ...kept, maxDistance });
  return createDeck(
    {
      cards,
      maxDistance,
      relaxation: cards.length > 0 ? kept.relaxation : null,
      hasLoaded: false,
      isLoading: false,
      isRefreshing: false,
      problem: null,
      canInteract: getProfileStatusBundleSnapshot()?.profile?.can_interact ?? true,
      privacy: getPrivacyStatusSnapshot(),
      isChecked: false,
      canRewind: false,
    },
    {
      filters,
      criteriaKey,
      isFocused: false,
      wasPaused: false,
      swiped: new Set(swipedIds),
      inFlight: new Map(),
      failedSwipes: new Map(),
      undo: [],
      hasNextPage: false,
      isEndReached: false,
      hasActed: false,
      hasPhotoFailed: false,
      photoDrainPages: 0,
      generation: 0,
      askedAt: 0,
      returned: new Set(),
    },
  );
}
