/*
 * Reports a review as available and logs each request for one.
 */
import { logToPhone } from './steering';
import type { StoreReview } from './storeReviewTypes';

export const storeReview: StoreReview | null = {
  isAvailable: async () => true,
  request: async () => logToPhone('store review'),
};
