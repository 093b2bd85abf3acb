import { createListeners } from './listeners';

type MatchmakingEventType =
  | 'swipe_submitted'
  | 'likes_changed'
  /** The list of likes came with another number of them than the phone knew of. */
  | 'likes_counted'
  | 'daily_changed'
  | 'match_created'
  | 'match_removed'
  | 'unread_changed'
  | 'communications_changed';

/** Word that matchmaking data changed. Each listener reloads or patches what it shows by its own rules. */
export interface MatchmakingEvent {
  type: MatchmakingEventType;
  matchId?: number;
  userId?: number;
  action?: 'like' | 'pass';
}

const listeners = createListeners<[MatchmakingEvent]>();

export const onMatchmakingEvent = listeners.add;
export const emitMatchmakingEvent = listeners.tell;
