import { isConversationEndedError } from '../chat/conversation/conversationEnded';
import { forgetMatch, forgetPerson } from '../chat/conversation/forgetPerson';
import { showAlert } from '../device/alert';
import { quietly } from '../device/localStore';
import { isSwipeOver, swipeName, TOO_FAST, takeSwipeFailure } from '../discovery/swipeErrors';
import type { ChatToOpen, SwipeAction } from '../discovery/swipeNews';
import { blockUser } from '../people/blocks';
import { markSwiped } from '../people/feedStore';
import { removeLike } from '../people/likesStore';
import { rejectDailyIntroduction } from '../services/api/dailyApi';
import { type SwipeResult, sendSwipe } from '../services/api/feedApi';
import { unmatchUser } from '../services/api/matchesApi';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import type { TellFailure } from '../ui/useTellFailure';

/** Somebody's profile, opened from a list or a chat. */
export interface MatchProfileVisit {
  userId: number;
  name: string;
  /** The person likes the member, who may like back. */
  isLike: boolean;
  matchId: number | undefined;
  /** The Daily introduction that made the match, as long as it can be turned down. */
  introductionId: number | null;
  photoUrl: string | undefined;
  verified: boolean;
  tellFailure: TellFailure;
  close: () => void;
  goHome: (tab?: 'Matches') => void;
  openChat: (chat: ChatToOpen) => void;
}

/** Like back, or pass. */
export const answerLike = (visit: MatchProfileVisit, action: SwipeAction): Promise<void> =>
  settle(sendSwipe(visit.userId, action), {
    done(result) {
      recordAnswer(visit.userId, action);
      if (action === 'like') tellLiked(visit, result);
      else visit.close();
    },
    failed(error) {
      const failure = takeSwipeFailure({ userId: visit.userId, name: visit.name, action }, error);
      if (isSwipeOver(failure)) {
        recordAnswer(visit.userId, failure === 'blockedRelationship' ? 'pass' : action);
        visit.close();
      } else if (failure === 'tooFast') showAlert(TOO_FAST);
      else {
        const why = getErrorMessage(error) || (action === 'like' ? 'Failed to like' : 'Failed to unlike');
        visit.tellFailure({ why, what: swipeName(action, visit.name) });
      }
    },
  });

function recordAnswer(userId: number, action: SwipeAction): void {
  quietly(() => markSwiped(userId, action));
  quietly(() => removeLike(userId));
  emitMatchmakingEvent({ type: 'likes_changed', userId, action });
  emitMatchmakingEvent({ type: 'swipe_submitted', userId, action });
}

function tellLiked(visit: MatchProfileVisit, { match, match_id: matchId }: SwipeResult): void {
  const { userId, name, photoUrl, verified, close, openChat } = visit;
  if (!match) {
    showAlert({
      title: 'Interest sent',
      message: `You let ${name} know you'd like to connect.`,
      buttons: [{ text: 'OK', onPress: close }],
    });
    return;
  }
  emitMatchmakingEvent({ type: 'match_created', userId, ...(matchId !== null && { matchId }) });
  showAlert({
    title: "You're connected",
    message: `You and ${name} are ready to chat.`,
    buttons: [
      { text: 'Send a message', onPress: () => openChat({ matchId, userId, name, photoUrl, verified }) },
      { text: 'Keep browsing', style: 'cancel', onPress: close },
    ],
  });
}

/** Unmatches, or turns a Daily introduction down that has become a match. */
export function endMatch(visit: MatchProfileVisit, matchId: number): Promise<void> {
  const { userId, name, introductionId, tellFailure, goHome } = visit;
  const done = () => {
    forgetMatch(matchId, userId);
    goHome('Matches');
  };
  return settle<unknown>(introductionId ? rejectDailyIntroduction(introductionId) : unmatchUser(matchId), {
    done,
    failed(error) {
      // An earlier try got through, though its answer was lost, or the other one was faster.
      if (isConversationEndedError(error)) done();
      else tellFailure({ why: 'Failed to unmatch. Please try again.', what: name });
    },
  });
}

export function blockPerson(visit: MatchProfileVisit): Promise<void> {
  const { userId, matchId, name, isLike, tellFailure, close, goHome } = visit;
  return settle(blockUser(userId), {
    done() {
      // The block ends the match as well; this is for a service that leaves it standing.
      if (matchId) {
        unmatchUser(matchId).catch((error: unknown) =>
          console.warn('[block] unmatch after block failed:', getErrorMessage(error)),
        );
      }
      forgetPerson(userId, matchId);
      showAlert({ title: 'Blocked', message: `${name} has been blocked.` });
      if (isLike) close();
      else goHome();
    },
    failed: () => tellFailure({ why: 'Failed to block user. Please try again.', what: name }),
  });
}
