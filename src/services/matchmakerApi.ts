import { detailOr } from './apiErrors';
import { flag, or, type Read, recordOf } from './replyShapes';
import { askService } from './serviceCalls';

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

const call = { failure: detailOr(MATCHMAKER_SAVE_FAILED), read: matchmakerState };

export const getMatchmakerState = (): Promise<MatchmakerState> => askService('/matchmaker/state', call);

export const setMatchmakerEnabled = (enabled: boolean): Promise<MatchmakerState> =>
  askService('/matchmaker/answer', { ...call, method: 'PUT', body: { enabled } });
