import type { LikedYouEntry, LikedYouResponse } from '../services/api/likesApi';
import { decodeHtmlEntities } from '../services/htmlEntities';

/** A list of likes, and how many there are in all: the service may send fewer. */
export interface LikesList {
  likes: readonly LikedYouEntry[];
  total: number;
}

/** The first name. One that was typed without capitals gets them, also after a hyphen or an apostrophe. */
export function formatLikesDisplayName(name: string | null | undefined): string {
  const [first] = decodeHtmlEntities(name).trim().split(/\s+/);
  if (!first) return 'Someone';
  const isTypedSmall = /[a-z]/.test(first) && first === first.toLowerCase();
  return isTypedSmall ? first.replace(/(^|[-'’])[^-'’]/gu, (start) => start.toUpperCase()) : first;
}

/** Makes a person who liked, or was liked, ready for the cards. */
export const toShownPerson = <Person extends { name: string; photo_url: string | null }>(person: Person): Person => ({
  ...person,
  name: formatLikesDisplayName(person.name),
  photo_url: person.photo_url?.trim() || null,
});

export const toLikesList = ({ likes, count, total_count }: LikedYouResponse): LikesList => ({
  likes: likes.map(toShownPerson),
  total: Math.max(0, total_count ?? count ?? likes.length),
});

export function withoutPeople({ likes, total }: LikesList, userIds: ReadonlySet<number>): LikesList {
  const left = likes.filter(({ user_id }) => !userIds.has(user_id));
  return { likes: left, total: Math.max(0, total - (likes.length - left.length)) };
}

/**
 * The service's list, in which the people whom the member is just answering keep their places: a refusal brings them
 * back.
 */
export function keepAnswering(received: LikesList, held: LikesList | null, answering: ReadonlySet<number>): LikesList {
  const likes = [...received.likes];
  const known = new Set(likes.map(({ user_id }) => user_id));
  held?.likes.forEach((like, index) => {
    if (answering.has(like.user_id) && !known.has(like.user_id)) likes.splice(index, 0, like);
  });
  return { likes, total: received.total + likes.length - received.likes.length };
}
