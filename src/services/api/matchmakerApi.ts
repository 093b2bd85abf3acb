import { createStore } from 'zustand/vanilla';
import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import { inTurn } from '../inTurn';
import { detailOr, isRefusal } from '../requests/apiErrors';
import { flag, or, type Read, recordOf } from '../requests/replyShapes';
import { askService, type ServiceCall, tellService } from '../requests/serviceCalls';
import { getCurrentAuthSessionScope } from '../session/authScope';
import { forSameMember } from '../session/sameMember';
import { onSessionCleared } from '../session/sessionStore';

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

export const getMatchmakerState = (): Promise<MatchmakerState> => ask('/matchmaker/state');

/** The one answer that the service has yet to hear. */
const waitingKey = (accountKey: string): string => `livoza_matchmaker_answer:${accountKey}`;

const signedInKey = (): string => getCurrentAuthSessionScope()?.accountKey ?? '';

/** Any later answer of the member takes the place of one that waits. */
async function tell(enabled: boolean, accountScope: string): Promise<MatchmakerState> {
  const state = await ask('/matchmaker/answer', { method: 'PUT', body: { enabled }, accountScope });
  // A full disk may refuse this too; the service has the answer all the same.
  await keyValueStore.removeItem(waitingKey(accountScope)).catch(() => {});
  return state;
}

export function setMatchmakerEnabled(enabled: boolean): Promise<MatchmakerState> {
  const accountKey = signedInKey();
  return inTurn(waitingKey(accountKey), () => tell(enabled, accountKey)).catch((error: unknown) => {
    // Without an answer, the choice may have been taken all the same.
    if (!isRefusal(error)) getMatchmakerState().catch(() => {});
    throw error;
  });
}

/** Rejects when the service doesn't take the answer now. Unless it was refused, it waits on the phone. */
export function keepMatchmakerAnswer(enabled: boolean): Promise<void> {
  const accountKey = signedInKey();
  const key = waitingKey(accountKey);
  return inTurn(key, async () => {
    await keyValueStore.setItem(key, JSON.stringify(enabled)).catch(() => {});
    await tellWaiting(accountKey, enabled);
  });
}

async function tellWaiting(accountKey: string, enabled: boolean): Promise<void> {
  try {
    await tell(enabled, accountKey);
  } catch (error) {
    if (isRefusal(error)) await keyValueStore.removeItem(waitingKey(accountKey));
    throw error;
  }
}

/** Never rejects. */
export function sendWaitingMatchmakerAnswer(): Promise<void> {
  const accountKey = signedInKey();
  const key = waitingKey(accountKey);
  return inTurn(key, async () => {
    const enabled = parseJson(await keyValueStore.getItem(key));
    if (typeof enabled === 'boolean') await tellWaiting(accountKey, enabled);
  }).catch(() => {});
}

/** A failure says nothing to the member, nor does it matter to whoever offers the matchmaker. */
export const markMatchmakerAsked = (): Promise<void> =>
  tellService('/matchmaker/asked', { method: 'POST', failure: detailOr('') }).catch(() => {});
