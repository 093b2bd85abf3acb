import { requireOptionalNativeModule } from 'expo';
import type { StoreReview } from './storeReviewTypes';

const load = () => require('expo-store-review') as typeof import('expo-store-review');

/** The store's own card on which a member rates the app; null in a build without it. */
export const storeReview: StoreReview | null =
  requireOptionalNativeModule('ExpoStoreReview') === null
    ? null
    : { isAvailable: async () => load().isAvailableAsync(), request: async () => load().requestReview() };
