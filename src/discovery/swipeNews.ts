import { useNavigation } from '@react-navigation/native';
import { showMatchMoment } from '../prompts/matchMoment';
import type { SwipeResult } from '../services/api/feedApi';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import type { ProfileCard } from './profileCard';

export type SwipeAction = 'like' | 'pass';

export interface ChatToOpen {
  matchId: number | null;
  userId: number;
  name: string;
  photoUrl: string | undefined;
  verified: boolean;
}

interface AfterMatch {
  openChat: (chat: ChatToOpen) => void;
  /** What "Keep browsing" does beside closing the moment. */
  onDismiss?: () => void;
}

/** Tells the app of a swipe that the service took, and celebrates a match. True for a match. */
export function announceSwipe(
  { card, action }: { card: ProfileCard; action: SwipeAction },
  result: SwipeResult,
  { openChat, onDismiss }: AfterMatch,
): boolean {
  const { id: userId, name, verified, photos } = card;
  emitMatchmakingEvent({ type: 'likes_changed', userId, action });
  if (action === 'pass' || !result.match) {
    emitMatchmakingEvent({ type: 'swipe_submitted', userId, action });
    return false;
  }
  const matchId = result.match_id;
  emitMatchmakingEvent({ type: 'match_created', userId, ...(matchId !== null && { matchId }) });
  const [photoUrl] = photos;
  showMatchMoment({
    name,
    photoUrl,
    onSendMessage: () => openChat({ matchId, userId, name, photoUrl, verified }),
    onDismiss,
  });
  return true;
}

export function useOpenChat(): (chat: ChatToOpen) => void {
  const navigation = useNavigation();
  return ({ matchId, ...person }) => {
    // A match without its number is found in the list.
    if (matchId === null) navigation.navigate('Home', { screen: 'Matches' }, { pop: true });
    else navigation.navigate('Chat', { ...person, matchId });
  };
}
