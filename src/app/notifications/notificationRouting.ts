import { type ResolvedAppDestination, resolveAppDestination, route, tab } from '../../inbox/appDestination';
import { toFiniteNumber } from '../../services/finiteNumber';
import type { JsonRecord } from '../../services/jsonRecord';
import type { MatchmakingEvent } from '../../services/matchmakingBus';
import { oneOf } from '../../services/requests/replyShapes';
import type { MainRoutes } from '../navigation/routes';
import { toNonEmptyString } from './noticeFields';

/** Each needs a place to lead to, below. */
const kindOf = oneOf(
  'message',
  'match_nudge',
  'match',
  'like',
  'daily',
  'onboarding_reminder',
  'photo_rejected',
  'verification_prompt',
  'date_slot',
  'date_slot_ask',
  'date_slot_free',
  'communication',
);

/** The news that a push brings to the screens. The data is the service's, or anybody's: nothing in it is certain. */
export function buildNotificationRefreshEvent(data: JsonRecord): MatchmakingEvent | null {
  const matchId = toFiniteNumber(data.match_id);
  switch (kindOf(toNonEmptyString(data.type))) {
    case 'message':
      return { type: 'unread_changed', matchId };
    case 'match':
      return { type: 'match_created', matchId };
    case 'like':
      return { type: 'likes_changed' };
    case 'daily':
      return { type: 'daily_changed' };
    case 'communication':
      return { type: 'communications_changed' };
    default:
      return null;
  }
}

const positive = (value: unknown): number | undefined => {
  const number = toFiniteNumber(value);
  return number !== undefined && number > 0 ? number : undefined;
};

const anyText = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

/** What a notification tells of a match: the phone may not have heard of it yet. */
function newsOfMatch(matchId: unknown, data: JsonRecord): MainRoutes['Chat'] {
  // The service may send the member to another chat than the one that it tells of.
  if ((positive(data.match_id) ?? matchId) !== matchId) return {};
  return {
    userId: positive(data.sender_id) ?? positive(data.user_id),
    expectedMessageId: positive(data.message_id),
    name: toNonEmptyString(data.name),
  };
}

/** Where a tapped notification leads: where the service says, else by its type. */
export function buildNotificationNavigationTarget(
  data: JsonRecord,
  freshnessToken: string,
): ResolvedAppDestination | null {
  const target = resolveAppDestination(data.destination) ?? targetOfType(data);
  if (target?.kind !== 'route' || target.routeName !== 'Chat') return target;
  // With the last two the chat looks for the message at once.
  const news = { ...newsOfMatch(target.params?.matchId, data), freshnessSource: 'notification_open', freshnessToken };
  return { ...target, params: { ...target.params, ...news } };
}

function targetOfType(data: JsonRecord): ResolvedAppDestination | null {
  switch (kindOf(toNonEmptyString(data.type))) {
    case 'message':
    case 'match_nudge': {
      const matchId = positive(data.match_id);
      return matchId ? route('Chat', { matchId }) : tab('Matches');
    }
    case 'match':
      return tab('Matches');
    case 'like':
      return tab('Likes');
    case 'daily':
      return tab('Daily');
    case 'onboarding_reminder':
    case 'photo_rejected':
      return tab('Profile');
    case 'verification_prompt':
      return route('Verification');
    case 'date_slot': {
      const dateId = positive(data.date_id);
      return dateId ? route('DateSlot', { dateId }) : null;
    }
    case 'date_slot_ask': {
      const askId = positive(data.ask_id);
      return askId ? route('DateAsk', { askId }) : null;
    }
    case 'date_slot_free':
      return route('DateFind', { slotAt: anyText(data.slot_at), city: anyText(data.city) });
    case 'communication': {
      const threadId = positive(data.thread_id);
      return threadId ? route('CommunicationThread', { threadId }) : route('Inbox');
    }
    case undefined:
      return null;
  }
}

const CLAIMS_MAX = 50;

/** True the first time. What has no identifier can't be told apart from its repeats, and is never held back. */
export function claimNotificationResponse(
  claimed: Set<string>,
  identifier: string | undefined,
  capacity = CLAIMS_MAX,
): boolean {
  const key = identifier?.trim();
  if (!key) return true;
  if (claimed.has(key)) return false;
  const [oldest] = claimed;
  if (oldest !== undefined && claimed.size >= capacity) claimed.delete(oldest);
  claimed.add(key);
  return true;
}
