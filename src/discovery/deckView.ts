import { type DeckState, isPaused, shownCards } from './deckState';

/** What the For You screen shows: the first that applies. */
type DeckView = 'paused' | 'incomplete' | 'card' | 'checking' | 'loading' | 'searching' | 'empty';

/**
 * People whom the phone has kept show before the service is asked. An ended search without anybody gives its reason,
 * also when it was the first one.
 */
export function selectDeckView(state: DeckState): DeckView {
  if (isPaused(state)) return 'paused';
  if (!state.canInteract) return 'incomplete';
  if (shownCards(state).length > 0) return 'card';
  if (!state.isChecked && !state.hasLoaded) return 'checking';
  if (state.isLoading && !state.hasLoaded) return 'loading';
  return state.isLoading || (!state.hasLoaded && state.problem === null) ? 'searching' : 'empty';
}
