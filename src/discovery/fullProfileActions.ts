import { forgetPerson } from '../chat/conversation/forgetPerson';
import { showAlert } from '../device/alert';
import { quietly } from '../device/localStore';
import { blockUser } from '../people/blocks';
import { markSwiped } from '../people/feedStore';
import { closeDailyIntroduction, reachOutDailyIntroduction } from '../services/api/dailyApi';
import { type SwipeResult, sendSwipe } from '../services/api/feedApi';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import type { TellFailure } from '../ui/useTellFailure';
import { introductionWith, messageToSend, NOT_CLOSED, notSent, requestSent } from './introductionTexts';
import type { ProfileCard } from './profileCard';
import { isSwipeOver, swipeName, TOO_FAST, takeSwipeFailure } from './swipeErrors';
import { announceSwipe, type ChatToOpen, type SwipeAction } from './swipeNews';

/** Somebody's profile on a screen of its own. */
export interface ProfileVisit {
  card: ProfileCard;
  /** The Daily introduction that led here; null when the profile is liked and passed as in the deck. */
  introduction: { id: number; message: string } | null;
  tellFailure: TellFailure;
  close: () => void;
  openChat: (chat: ChatToOpen) => void;
}

export function readIntroduction(id: unknown, message: unknown): ProfileVisit['introduction'] {
  if (typeof id !== 'number' || !Number.isInteger(id) || id <= 0) return null;
  return { id, message: messageToSend(typeof message === 'string' ? message : undefined) };
}

/** Pass and Like. With an introduction they close it and reach out. */
export function answerProfile(visit: ProfileVisit, action: SwipeAction): Promise<void> {
  const { card, introduction } = visit;
  if (!introduction) {
    return settle(sendSwipe(card.id, action), {
      done: (result) => takeSwipe(visit, action, result),
      failed: (error) => takeFailedSwipe(visit, action, error),
    });
  }
  return action === 'like' ? reachOut(visit, introduction) : closeIntroduction(visit, introduction.id);
}

function takeSwipe({ card, close, openChat }: ProfileVisit, action: SwipeAction, result: SwipeResult): void {
  quietly(() => markSwiped(card.id, action));
  // A match keeps the profile until its moment is over.
  if (!announceSwipe({ card, action }, result, { openChat, onDismiss: close })) close();
}

function takeFailedSwipe({ card, tellFailure, close }: ProfileVisit, action: SwipeAction, error: unknown): void {
  const failure = takeSwipeFailure({ userId: card.id, name: card.name, action }, error);
  if (!isSwipeOver(failure)) {
    if (failure === 'tooFast') showAlert(TOO_FAST);
    else tellFailure({ why: getErrorMessage(error) || `Failed to ${action}`, what: swipeName(action, card.name) });
    return;
  }
  quietly(() => markSwiped(card.id, failure === 'blockedRelationship' ? 'pass' : action));
  if (failure === 'accountUnavailable') {
    emitMatchmakingEvent({ type: 'likes_changed', userId: card.id, action });
    emitMatchmakingEvent({ type: 'swipe_submitted', userId: card.id, action });
  }
  close();
}

const changeDaily = ({ card }: ProfileVisit, action: SwipeAction): void =>
  emitMatchmakingEvent({ type: 'daily_changed', userId: card.id, action });

const reachOut = (visit: ProfileVisit, { id, message }: { id: number; message: string }): Promise<void> =>
  settle(reachOutDailyIntroduction(id, message), {
    done() {
      changeDaily(visit, 'like');
      showAlert({ ...requestSent(visit.card.name), buttons: [{ text: 'OK', onPress: visit.close }] });
    },
    failed: (error) => showAlert(notSent(error, visit.card.name)),
  });

const closeIntroduction = (visit: ProfileVisit, id: number): Promise<void> =>
  settle(closeDailyIntroduction(id), {
    done() {
      changeDaily(visit, 'pass');
      visit.close();
    },
    failed(error) {
      const { title, message } = NOT_CLOSED;
      visit.tellFailure({ why: getErrorMessage(error) || message, what: introductionWith(visit.card.name), title });
    },
  });

export const blockProfile = (visit: ProfileVisit): Promise<void> =>
  settle(blockUser(visit.card.id, 'blocked_from_discovery'), {
    done() {
      forgetPerson(visit.card.id);
      showAlert({
        title: 'Blocked',
        message: `${visit.card.name} has been blocked.`,
        buttons: [{ text: 'OK', onPress: visit.close }],
      });
    },
    failed: () => visit.tellFailure({ why: "Couldn't block this user. Please try again.", what: visit.card.name }),
  });

/** The deck doesn't offer a reported person again. */
export function setReportedProfileAside({ card, introduction }: ProfileVisit): void {
  if (!introduction) quietly(() => markSwiped(card.id, 'pass'));
}
