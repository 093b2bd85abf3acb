import { createSingleFlightGate, type SingleFlightGate } from '../services/singleFlightGate';

export type DiscoveryTransitionGate = SingleFlightGate;

/** Busy while a card is on its way out: a swipe made then is ignored. */
export const createDiscoveryTransitionGate: () => DiscoveryTransitionGate = createSingleFlightGate;
