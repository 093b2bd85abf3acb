/** Pages that may load by themselves after photo failures emptied the deck, until the member acts again. */
export const DISCOVERY_PHOTO_DRAIN_AUTO_PAGE_LIMIT = 1;
export const DISCOVERY_PHOTO_DRAIN_MESSAGE =
  "Profile photos couldn't load. Check your connection, then pull down to try again.";

type DiscoveryEmptyDeckRefill = 'refill' | 'photo_drain_next_page' | 'hold_for_viewer';

/** Keeps a bad connection from draining page after page of people whom the member never saw. */
export function resolveDiscoveryEmptyDeckRefill(deck: {
  viewerActedSinceLoad: boolean;
  photoFailureSinceLoad: boolean;
  hasNextPage: boolean;
  photoDrainPagesSinceViewerAction: number;
}): DiscoveryEmptyDeckRefill {
  if (deck.viewerActedSinceLoad || !deck.photoFailureSinceLoad) return 'refill';
  const mayDrain = deck.photoDrainPagesSinceViewerAction < DISCOVERY_PHOTO_DRAIN_AUTO_PAGE_LIMIT;
  return deck.hasNextPage && mayDrain ? 'photo_drain_next_page' : 'hold_for_viewer';
}
