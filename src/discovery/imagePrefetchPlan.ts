import type { NetworkState } from '../device/networkTypes';
import { isRemoteImageUri } from '../media/missingUrls';
import type { ProfileCard } from './profileCard';

export interface DiscoveryImagePrefetchPolicy {
  enabled: boolean;
  /** How many first photos of the next cards are fetched ahead. */
  upcomingHeroLimit: number;
}

export function getDiscoveryImagePrefetchPolicy(network: NetworkState): DiscoveryImagePrefetchPolicy {
  if (network.isConnected !== true || network.isInternetReachable === false) {
    return { enabled: false, upcomingHeroLimit: 0 };
  }
  const isFree = network.type === 'wifi' && network.isConnectionExpensive === false;
  return { enabled: true, upcomingHeroLimit: isFree ? 3 : 2 };
}

type HeroCard = Pick<ProfileCard, 'id' | 'photos'>;

/** Names a card with its first photo; a card whose first photo was dropped gets another key. */
export function getDiscoveryHeroKey(card: HeroCard | null | undefined): string | null {
  const hero = card?.photos[0];
  return card && hero ? `${card.id}:${hero}` : null;
}

export const isDiscoveryHeroSettled = (heroKey: string | null, settledHeroKey: string | null): boolean =>
  heroKey !== null && heroKey === settledHeroKey;

export interface DiscoveryImagePrefetchPlan {
  visibleHeroKey: string | null;
  visibleHeroUrl: string | null;
  upcomingHeroes: string[];
}

const remoteHero = (card: HeroCard | undefined): string | null => {
  const hero = card?.photos[0];
  return hero && isRemoteImageUri(hero) ? hero : null;
};

const wholeFromZero = (value: number) => Math.max(0, Math.floor(value));

export function buildDiscoveryImagePrefetchPlan(
  deck: readonly HeroCard[],
  position: number,
  upcomingLimit: number,
): DiscoveryImagePrefetchPlan {
  const visibleIndex = deck.length > 0 ? wholeFromZero(position) % deck.length : 0;
  const visible = deck[visibleIndex];
  const visibleHeroUrl = remoteHero(visible);
  const next = deck.slice(visibleIndex + 1, visibleIndex + 1 + wholeFromZero(upcomingLimit)).map(remoteHero);
  const upcomingHeroes = new Set(next.filter((url) => url !== null && url !== visibleHeroUrl) as string[]);
  return { visibleHeroKey: getDiscoveryHeroKey(visible), visibleHeroUrl, upcomingHeroes: [...upcomingHeroes] };
}
