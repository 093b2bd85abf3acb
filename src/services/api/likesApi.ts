import { dedupeRequest } from '../requests/apiCache';
import { fixedText, rawDetailOr } from '../requests/apiErrors';
import { flag, listOf, number, numberOrNull, or, type Read, recordOf, text, textOrNull } from '../requests/replyShapes';
import { askService, tellService } from '../requests/serviceCalls';

/** What every list and card says of somebody. */
const person = { user_id: number, name: or(text, ''), photo_url: textOrNull };

const likeReceived = recordOf({
  entry_id: number,
  ...person,
  created_at: text,
  gold_reach_out_id: numberOrNull,
  gold_reach_out_status: textOrNull,
  gold_message_preview: textOrNull,
  last_active: textOrNull,
  is_verified: or(flag, false),
});

export type LikedYouEntry = Read<typeof likeReceived>;

const likesReceived = recordOf({ likes: listOf(likeReceived) }, { count: number, total_count: number });

export type LikedYouResponse = Read<typeof likesReceived>;

export const fetchLikedYou = (): Promise<LikedYouResponse> =>
  dedupeRequest('/matching/liked-you', 'GET', () =>
    askService('/matching/liked-you', { failure: fixedText('Failed to load likes'), read: likesReceived }),
  );

const likedProfile = recordOf({
  entry_id: number,
  ...person,
  age: numberOrNull,
  location_label: textOrNull,
  gold_reach_out_id: numberOrNull,
  gold_reach_out_status: textOrNull,
});

/** Somebody whom the member liked. */
export type LikedProfile = Read<typeof likedProfile>;

const likedProfiles = recordOf({ profiles: listOf(likedProfile) });

type LikedProfiles = Read<typeof likedProfiles>;

export const fetchLikedProfiles = (): Promise<LikedProfiles> =>
  askService('/matching/liked-profiles', {
    failure: fixedText('Failed to load profiles you liked'),
    read: likedProfiles,
  });

const createdReachOut = recordOf({ reach_out_id: number, status: or(text, 'pending') });

type CreatedReachOut = Read<typeof createdReachOut>;

export const createGoldReachOut = (targetId: number, message: string, clientId: string): Promise<CreatedReachOut> =>
  askService('/matching/gold-reach-outs', {
    method: 'POST',
    body: { target_id: targetId, message, client_id: clientId },
    failure: rawDetailOr('Reach-out failed'),
    read: createdReachOut,
  });

const goldReachOut = recordOf({
  /** The member's side: "sender" or "recipient". */
  role: text,
  status: text,
  ...person,
  message: or(text, ''),
  created_at: textOrNull,
  /** The match that the recipient's answer made. */
  match_id: numberOrNull,
});

/** One opening message that a member sent to another before they match. */
export type GoldReachOut = Read<typeof goldReachOut>;

export const fetchGoldReachOut = (reachOutId: number): Promise<GoldReachOut> =>
  askService(`/matching/gold-reach-outs/${reachOutId}`, {
    failure: rawDetailOr('Reach-out unavailable'),
    read: goldReachOut,
  });

export const replyToGoldReachOut = (reachOutId: number, message: string, clientId: string): Promise<GoldReachOut> =>
  askService(`/matching/gold-reach-outs/${reachOutId}/reply`, {
    method: 'POST',
    body: { message, client_id: clientId },
    failure: rawDetailOr('Reply failed'),
    read: goldReachOut,
  });

export const declineGoldReachOut = (reachOutId: number): Promise<void> =>
  tellService(`/matching/gold-reach-outs/${reachOutId}/decline`, {
    method: 'POST',
    failure: rawDetailOr('Decline failed'),
  });
