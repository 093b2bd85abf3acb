import { getMatchSummary } from '../matches/matchesStore';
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

export function toRouteNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

const ENTITIES: readonly (readonly [string, string])[] = [
  ['&amp;', '&'],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&#x27;', "'"],
  ['&#39;', "'"],
];
const MAX_PASSES = 20;

/** A name may have been escaped several times on its way here. */
export function decodeEntities(text: string): string {
  let decoded = text;
  for (let pass = 0; pass < MAX_PASSES; pass += 1) {
    const next = ENTITIES.reduce((result, [entity, character]) => result.replaceAll(entity, character), decoded);
    if (next === decoded) break;
    decoded = next;
  }
  return decoded;
}

export interface ChatPerson extends ChatPartner {
  name: string;
  photoUrl: string | null;
}

/** The other person, as the opener knew them, else as the list of matches does. */
export function readChatPerson(matchId: number, params: ChatRouteParams): ChatPerson {
  const known = readSummary(matchId);
  const isVerified = params.verified ?? known?.is_verified;
  return {
    userId: toRouteNumber(params.userId) ?? (known?.user_id || null),
    name: decodeEntities(params.name?.trim() || known?.name || '') || 'Chat',
    photoUrl: params.photoUrl?.trim() || known?.photo_url || null,
    ...(typeof isVerified === 'boolean' && { isVerified }),
  };
}

function readSummary(matchId: number) {
  try {
    return getMatchSummary(matchId);
  } catch {
    return null;
  }
}
