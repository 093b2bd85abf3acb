export type MatchmakingEventType =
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

type Listener = (event: MatchmakingEvent) => void;
const listeners = new Set<Listener>();

export function onMatchmakingEvent(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** Every listener has been called when this returns. */
export function emitMatchmakingEvent(event: MatchmakingEvent): void {
  for (const listener of listeners) {
    try {
      listener(event);
    } catch {
      // One listener's fault must not keep the news from the others.
    }
  }
}
