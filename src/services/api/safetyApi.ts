import { rawDetailOr } from '../requests/apiErrors';
import { decimal, listOf, or, type Read, type Reader, recordOf, text } from '../requests/replyShapes';
import { askService, tellService } from '../requests/serviceCalls';

/** Ids may come as texts. A list without anybody may be left out; what is no list must not pass for an empty one. */
const userIds: Reader<number[]> = (value) => {
  const ids = listOf(decimal)(value ?? []);
  return ids && [...new Set(ids)];
};

export const blockedRelationships = recordOf({
  blocked_ids: userIds,
  blocked_by_ids: userIds,
  /** Others whom a block keeps apart from the member. */
  blocked_relationship_ids: userIds,
});

export type BlockedRelationships = Read<typeof blockedRelationships>;

export const ALREADY_REPORTED_MESSAGE = "You've already reported this person. Our team is reviewing it.";

/** What a report can be about. Each list of reasons names every one of these: null where it doesn't offer it. */
export type ReportTopic =
  'harassment' | 'fake' | 'contact_info' | 'scam' | 'safety' | 'inappropriate' | 'underage' | 'song' | 'other';

export type ReportResult = 'submitted' | 'already_reported';

export const submitReport = (reportedId: number | null, reason: string, details?: string): Promise<ReportResult> =>
  askService('/reports', {
    method: 'POST',
    body: { reported_id: reportedId, reason, details },
    failure: rawDetailOr('Report failed'),
    read: (reply) => (reportReply(reply)?.status === 'already_reported' ? 'already_reported' : 'submitted'),
  });

const reportReply = recordOf({ status: or(text, '') });

export const submitFeedback = (category: string, subject: string, description: string): Promise<void> =>
  tellService('/feedback', {
    method: 'POST',
    body: { category, subject, description },
    failure: rawDetailOr('Failed to submit feedback'),
  });
