import { showAlert } from '../device/alert';
import { quietly } from '../device/localStore';
import { removeIncomingDailyRequest } from '../people/matchesStore';
import { acceptDailyIntroduction, type IncomingDailyRequest, rejectDailyIntroduction } from '../services/api/dailyApi';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import { requestName } from './dailyRequestTexts';
import { dropRequests, type MatchList, type MatchListState } from './matchListState';
import { refreshQuietly } from './matchRefresh';

export const reviewRequest = ({ state }: MatchList, reviewedId: number | null): void => state.setState({ reviewedId });

/** Becomes a match, whose chat opens. */
export function acceptRequest(
  list: MatchList,
  request: IncomingDailyRequest,
  openChat: (matchId: number) => void,
): Promise<void> {
  const refuse = (error: unknown) => {
    const message = getErrorMessage(error);
    if (!/expired/i.test(message)) {
      tellFailure(list, request, message || 'Unable to accept this Daily intro right now.');
      return;
    }
    settleRequest(list, request.id);
    emitMatchmakingEvent({ type: 'daily_changed' });
    showAlert({ title: 'Daily request expired', message: 'This Daily request is no longer available.' });
  };
  return answer(list, request.id, 'accept', () =>
    settle(acceptDailyIntroduction(request.id), {
      done({ match_id: matchId }) {
        if (!matchId) return refuse('Daily introduction is not ready to chat yet.');
        settleRequest(list, request.id);
        list.state.setState({ segment: 'primary' });
        emitMatchmakingEvent({ type: 'match_created', matchId, userId: request.profile.user_id });
        emitMatchmakingEvent({ type: 'daily_changed' });
        refreshQuietly(list);
        // Whoever has gone elsewhere meanwhile stays there.
        if (list.memory.isFocused) openChat(matchId);
      },
      failed: refuse,
    }),
  );
}

export function rejectRequest(list: MatchList, request: IncomingDailyRequest): void {
  const reject = () =>
    answer(list, request.id, 'reject', () =>
      settle(rejectDailyIntroduction(request.id), {
        done() {
          settleRequest(list, request.id);
          emitMatchmakingEvent({ type: 'daily_changed' });
        },
        failed: (error) =>
          tellFailure(list, request, getErrorMessage(error) || 'Unable to remove this Daily intro right now.'),
      }),
    );
  showAlert({
    title: 'Not interested?',
    message: `Remove this Daily intro from ${requestName(request)}? They won't be notified.`,
    buttons: [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Not interested', style: 'destructive', onPress: () => void reject() },
    ],
  });
}

function tellFailure({ memory }: MatchList, request: IncomingDailyRequest, message: string): void {
  // Whoever has left the list needs to hear what it is about.
  showAlert({ title: memory.isFocused ? 'Not updated' : `Daily intro from ${requestName(request)}`, message });
}

/** One answer to a request at a time; another request can be answered meanwhile. */
async function answer(
  { state }: MatchList,
  id: number,
  kind: MatchListState['answers'][number],
  work: () => Promise<void>,
): Promise<void> {
  if (state.getState().answers[id]) return;
  state.setState(({ answers }) => ({ answers: { ...answers, [id]: kind } }));
  await work();
  state.setState(({ answers: { [id]: _, ...others } }) => ({ answers: others }));
}

function settleRequest(list: MatchList, id: number): void {
  quietly(() => removeIncomingDailyRequest(id));
  dropRequests(list, (request) => request.id === id);
  // The member may have opened another one's card since.
  if (list.state.getState().reviewedId === id) reviewRequest(list, null);
}
