import { showAlert } from '../device/alert';
import type { AlertRequest } from '../device/alertTypes';
import { getAppState } from '../device/appState';
import { quietly } from '../device/localStore';
import { TOO_FAST, takeSwipeFailure } from '../discovery/swipeErrors';
import type { ChatToOpen, SwipeAction } from '../discovery/swipeNews';
import { markSwiped } from '../people/feedStore';
import { removeLike } from '../people/likesStore';
import { type SwipeResult, sendSwipe } from '../services/api/feedApi';
import { declineGoldReachOut, type LikedYouEntry } from '../services/api/likesApi';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import { haptic } from '../ui/haptic';
import { dropLiker, type ReceivedLikes, showLikes } from './likesReceived';

interface LikeAnswer {
  like: LikedYouEntry;
  action: SwipeAction;
  openChat: (chat: ChatToOpen) => void;
}

type Tell = (alert: AlertRequest) => void;

/** The card leaves at once, and is back in its place when the service refuses. */
export async function answerLike(likes: ReceivedLikes, { like, action, openChat }: LikeAnswer): Promise<void> {
  const { user_id: userId, gold_reach_out_id: reachOutId } = like;
  const { answering } = likes.state.getState();
  if (answering.has(userId)) return;
  const tell = whileWatching(likes);
  // Not the whole list, which may be long: the press has to show.
  quietly(() => removeLike(userId));
  likes.state.setState({ answering: new Set([...answering, userId]) });
  haptic.tap();
  // A pass answers the message that came with the like.
  const request =
    reachOutId === null ? sendSwipe(userId, action) : declineGoldReachOut(reachOutId).then((): null => null);
  const stopAnswering = () => {
    const others = new Set(likes.state.getState().answering);
    others.delete(userId);
    showLikes(likes, { answering: others });
  };
  await settle(request, {
    done(result) {
      dropLiker(likes, userId);
      stopAnswering();
      quietly(() => markSwiped(userId, action));
      emitMatchmakingEvent({ type: 'likes_changed', userId, action });
      if (result) announceAnswer({ like, action, openChat }, result, tell);
    },
    failed(error) {
      takeFailure(likes, { userId, name: like.name, action }, error, tell);
      stopAnswering();
    },
  });
}

/** An answer that comes after the member has turned away, be it only for a moment, is kept to itself. */
function whileWatching({ memory }: ReceivedLikes): Tell {
  const { absences } = memory;
  const since = Date.now();
  return (alert) => {
    if (absences === memory.absences && getAppState() === 'active') showAlert({ ...alert, since });
  };
}

function announceAnswer({ like, action, openChat }: LikeAnswer, { match, match_id }: SwipeResult, tell: Tell): void {
  const { user_id: userId, name, photo_url, is_verified: verified } = like;
  if (action === 'pass' || !match) {
    emitMatchmakingEvent({ type: 'swipe_submitted', userId, action });
    if (action === 'like') {
      tell({ title: 'Interest sent', message: `You let ${name} know you'd like to connect.` });
    }
    return;
  }
  emitMatchmakingEvent({ type: 'match_created', userId, ...(match_id !== null && { matchId: match_id }) });
  tell({
    title: "You're connected",
    message: `You and ${name} are ready to chat.`,
    buttons: [
      {
        text: 'Send a message',
        onPress: () => openChat({ matchId: match_id, userId, name, photoUrl: photo_url ?? undefined, verified }),
      },
      { text: 'Keep Browsing' },
    ],
  });
}

function takeFailure(
  likes: ReceivedLikes,
  { userId, name, action }: { userId: number; name: string; action: SwipeAction },
  error: unknown,
  tell: Tell,
): void {
  const failure = takeSwipeFailure({ userId, name, action }, error);
  if (failure !== 'accountUnavailable' && failure !== 'alreadySwiped') {
    // The service may have taken an answer whose confirmation was lost.
    likes.memory.isStale = true;
    tell(failure === 'tooFast' ? TOO_FAST : { title: 'Error', message: getErrorMessage(error) || 'Failed to like' });
    return;
  }
  quietly(() => markSwiped(userId, action));
  dropLiker(likes, userId);
  emitMatchmakingEvent({ type: 'likes_changed', userId, action });
  // The deck must not offer them again.
  emitMatchmakingEvent({ type: 'swipe_submitted', userId, action });
}
