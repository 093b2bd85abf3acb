import { createStore } from 'zustand/vanilla';
import { detailOr } from '../requests/apiErrors';
import { orWhatHolds } from '../requests/askWhatHolds';
import { flag, or, type Read, recordOf } from '../requests/replyShapes';
import { askService, type ServiceCall, tellService } from '../requests/serviceCalls';
import { forSameMember } from '../session/sameMember';
import { onSessionCleared } from '../session/sessionStore';
import { openWaitingAnswer } from '../waitingAnswer';

export const MATCHMAKER_SAVE_FAILED = "We couldn't save your choice. Check your connection and try again.";

const matchmakerState = recordOf({
  available: or(flag, false),
  enabled: or(flag, false),
  /** The member is yet to be asked. */
  ask: or(flag, false),
  ask_first: or(flag, false),
  ask_at_signup: or(flag, false),
});

/** Whether the service finds people for the member by itself, and whether to ask about it. */
export type MatchmakerState = Read<typeof matchmakerState>;

/** Null until the service has told it. Whoever shows it sees each answer at once. */
export const matchmakerStore = createStore<{ matchmaker: MatchmakerState | null }>(() => ({ matchmaker: null }));

onSessionCleared(() => matchmakerStore.setState({ matchmaker: null }));

/** Counted, because answers can overtake each other. */
let begun = 0;
let shown = 0;

async function ask(path: string, change: Pick<ServiceCall, 'method' | 'body' | 'accountScope'> = {}) {
  const follow = forSameMember();
  const failure = detailOr(MATCHMAKER_SAVE_FAILED);
  begun += 1;
  let own = begun;
  const matchmaker = await askService(path, { ...change, failure, read: matchmakerState });
  follow(() => {
    // The answer to a change knows more than what was asked while the change was on its way.
    if (change.method) {
      begun += 1;
      own = begun;
    }
    if (own < shown) return;
    shown = own;
    matchmakerStore.setState({ matchmaker });
  });
  return matchmaker;
}

const choice = openWaitingAnswer({
  prefix: 'livoza_matchmaker_answer:',
  read: flag,
  tell: (enabled, accountScope) => ask('/matchmaker/answer', { method: 'PUT', body: { enabled }, accountScope }),
});

export async function getMatchmakerState(): Promise<MatchmakerState> {
  await choice.tellWaiting();
  return ask('/matchmaker/state');
}

export async function setMatchmakerEnabled(enabled: boolean): Promise<void> {
  // Whoever is still to be asked hasn't answered: no looks like nothing chosen yet.
  await orWhatHolds(choice.tellNow(enabled), getMatchmakerState, (now) => now.enabled === enabled && !now.ask);
}

/** Rejects when the service doesn't take the answer now. Unless it was refused, it waits on the phone. */
export const keepMatchmakerAnswer = choice.keep;

/** Never rejects. */
export const sendWaitingMatchmakerAnswer = (): Promise<void> => choice.tellWaiting().catch(() => {});

/** A failure says nothing to the member, nor does it matter to whoever offers the matchmaker. */
export const markMatchmakerAsked = (): Promise<void> =>
  tellService('/matchmaker/asked', { method: 'POST', failure: detailOr('') }).catch(() => {});
