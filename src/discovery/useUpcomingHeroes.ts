import { useEffect, useState } from 'react';
import { subscribeToNetwork } from '../device/network';
import { prefetchImages } from '../media/imageCache';
import { inTurn } from '../services/inTurn';
import {
  buildDiscoveryImagePrefetchPlan,
  type DiscoveryImagePrefetchPolicy,
  getDiscoveryHeroKey,
  getDiscoveryImagePrefetchPolicy,
  isDiscoveryHeroSettled,
} from './imagePrefetchPlan';
import type { ProfileCard } from './profileCard';

const WORKERS = 2;

/**
 * Fetches the first photos of the next cards, once the one in sight is there. Gives whether it is, and the function that
 * tells of each photo that has arrived or failed.
 */
export function useUpcomingHeroes(cards: readonly ProfileCard[]) {
  const [policy, setPolicy] = useState<DiscoveryImagePrefetchPolicy>({ enabled: false, upcomingHeroLimit: 0 });
  const [settled, setSettled] = useState<readonly string[]>([]);
  useEffect(
    () =>
      subscribeToNetwork((network) =>
        setPolicy((before) => {
          const next = getDiscoveryImagePrefetchPolicy(network);
          return next.upcomingHeroLimit === before.upcomingHeroLimit ? before : next;
        }),
      ),
    [],
  );
  const plan = buildDiscoveryImagePrefetchPlan(cards, 0, policy.upcomingHeroLimit);
  const isHeroSettled = settled.some((key) => isDiscoveryHeroSettled(plan.visibleHeroKey, key));
  const upcoming = isHeroSettled ? plan.upcomingHeroes.join('\n') : '';

  useEffect(() => {
    if (!upcoming) return;
    const urls = upcoming.split('\n');
    let isWanted = true;
    void inTurn('upcoming heroes', () =>
      prefetchImages(urls, {
        limit: urls.length,
        concurrency: WORKERS,
        trackTerminalMissingUrls: true,
        shouldContinue: () => isWanted,
      }),
    ).catch(() => {});
    return () => {
      isWanted = false;
    };
  }, [upcoming]);

  const noteHero = (card: ProfileCard) => {
    const key = getDiscoveryHeroKey(card);
    // The card beneath may have been the first to get its photo.
    if (key) setSettled((keys) => (keys.includes(key) ? keys : [key, ...keys].slice(0, 4)));
  };
  return { isHeroSettled, noteHero };
}
