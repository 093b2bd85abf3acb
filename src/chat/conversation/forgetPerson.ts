import { quietly } from '../../device/localStore';
import { removeLike } from '../../people/likesStore';
import { loadIncomingDailyRequestsWithMeta, loadMatches, removeIncomingDailyRequest } from '../../people/matchesStore';
import { emitMatchmakingEvent } from '../../services/matchmakingBus';
import { forgetChatConversation } from './chatEngine';

/** The match is over: its conversation leaves the phone, and its row every list. */
export function forgetMatch(matchId: number, userId?: number): void {
  forgetChatConversation(matchId);
  emitMatchmakingEvent({ type: 'match_removed', matchId, userId });
}

/** Nothing of somebody who was blocked stays on the phone, whatever led to them. */
export function forgetPerson(userId: number, matchId?: number): void {
  const isTheirs = (other: { user_id: number }) => other.user_id === userId;
  const stored = quietly(() => loadMatches().filter(isTheirs)) ?? [];
  const matchIds = new Set(stored.map(({ match_id }) => match_id));
  if (matchId) matchIds.add(matchId);
  quietly(() => removeLike(userId));
  quietly(() => {
    const { requests } = loadIncomingDailyRequestsWithMeta();
    for (const { id, profile } of requests) if (isTheirs(profile)) removeIncomingDailyRequest(id);
  });

  for (const id of matchIds) forgetMatch(id, userId);
  if (matchIds.size === 0) emitMatchmakingEvent({ type: 'match_removed', userId });
  // The likes, the deck and the day's introductions each follow their own.
  for (const type of ['likes_changed', 'swipe_submitted', 'daily_changed'] as const) {
    emitMatchmakingEvent({ type, userId, action: 'pass' });
  }
}
