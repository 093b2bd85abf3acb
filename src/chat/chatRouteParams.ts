import { quietly } from '../device/localStore';
import { getMatchSummary } from '../people/matchesStore';
import { toFiniteNumber } from '../services/finiteNumber';
import { decodeHtmlEntities } from '../services/htmlEntities';
import type { ChatPartner } from './conversation/chatSummary';

/** What the screens and notifications that open a chat hand over. Ids may come as texts. */
export type ChatRouteParams = {
  matchId?: number | string;
  userId?: number | string;
  name?: string;
  photoUrl?: string | null;
  verified?: boolean;
  source?: string;
  dailyIntroductionId?: number | string;
  dailyCanReject?: boolean;
  /** The message that the opened notification announced. */
  expectedMessageId?: number | string;
  freshnessSource?: string;
  /** Another one for each opened notification. */
  freshnessToken?: string;
};

export interface ChatPerson extends ChatPartner {
  name: string;
  photoUrl: string | null;
}

/** Stands in the header until it is known who the other person is. */
export const NAMELESS = 'Chat';

/** The other person, as the opener knew them, else as the list of matches does. */
export function readChatPerson(matchId: number, params: ChatRouteParams): ChatPerson {
  const stored = quietly(() => getMatchSummary(matchId));
  // A live message makes a match that nobody has named yet.
  const known = stored?.user_id ? stored : null;
  const isVerified = params.verified ?? known?.is_verified;
  return {
    userId: toFiniteNumber(params.userId) || known?.user_id || null,
    name: decodeHtmlEntities(params.name?.trim() || known?.name || '') || NAMELESS,
    photoUrl: params.photoUrl?.trim() || known?.photo_url || null,
    ...(typeof isVerified === 'boolean' && { isVerified }),
  };
}
