import { detailOr } from '../requests/apiErrors';
import {
  anything,
  flag,
  listOf,
  number,
  numberOrNull,
  or,
  type Read,
  recordOf,
  text,
  textOrNull,
} from '../requests/replyShapes';
import { askService, imageForm, tellService } from '../requests/serviceCalls';
import { invalidateMatchingBadgeCountsCache } from './tabBadgesApi';

const summaryFields = {
  id: number,
  subject: or(text, ''),
  /** "support" for a conversation; anything else is a broadcast. */
  category: or(text, ''),
  /** "closed", or anything else while it is open. */
  status: or(text, ''),
  user_reply_enabled: or(flag, true),
  user_unread_count: or(number, 0),
  admin_unread_count: or(number, 0),
  last_message_preview: textOrNull,
  last_message_at: textOrNull,
  created_at: textOrNull,
};

const threadSummary = recordOf(summaryFields);

/** A conversation with the service, or a broadcast from it, as the inbox lists it. */
export type CommunicationThreadSummary = Read<typeof threadSummary>;

const threadMessage = recordOf({
  id: number,
  thread_id: or(number, 0),
  /** "user" for the member; anything else is the service. */
  sender_type: or(text, ''),
  sender_user_id: numberOrNull,
  sender_name: textOrNull,
  body: or(text, ''),
  attachment_url: textOrNull,
  attachment_mime_type: textOrNull,
  created_at: textOrNull,
});

export type CommunicationMessage = Read<typeof threadMessage>;

const threadDetail = recordOf(
  { ...summaryFields, messages: listOf(threadMessage) },
  /** Untrusted entries: read them with `usableInboxActions`. */
  { actions: anything },
);

export type CommunicationThreadDetail = Read<typeof threadDetail>;

const THREADS = '/communications/threads';

export const fetchCommunicationThreads = (): Promise<CommunicationThreadSummary[]> =>
  askService(THREADS, { failure: detailOr('Failed to load inbox'), read: listOf(threadSummary) });

export const fetchCommunicationThread = (threadId: number): Promise<CommunicationThreadDetail> =>
  askService(`${THREADS}/${threadId}`, { failure: detailOr('Failed to load message'), read: threadDetail });

export async function markCommunicationThreadRead(threadId: number): Promise<void> {
  await tellService(`${THREADS}/${threadId}/read`, {
    method: 'POST',
    failure: detailOr('Failed to mark message read'),
  });
  invalidateMatchingBadgeCountsCache();
}

export const replyCommunicationThread = (
  threadId: number,
  body: string,
  attachmentPath?: string | null,
  accountScope?: string,
): Promise<CommunicationThreadDetail> =>
  askService(`${THREADS}/${threadId}/reply`, {
    method: 'POST',
    body: { body, attachment_path: attachmentPath || undefined },
    accountScope,
    failure: detailOr('Failed to send reply'),
    read: threadDetail,
  });

export const createSupportThread = (
  subject: string,
  body: string,
  attachmentPath?: string | null,
  accountScope?: string,
): Promise<CommunicationThreadDetail> =>
  askService('/communications/support', {
    method: 'POST',
    body: { subject, body, attachment_path: attachmentPath || undefined },
    accountScope,
    failure: detailOr('Failed to send message'),
    read: threadDetail,
  });

const stagedAttachment = recordOf({ attachment_path: text, mime_type: text });

/** The service keeps it until a message takes it, or until it is cancelled. */
type StagedAttachment = Read<typeof stagedAttachment>;

export const uploadCommunicationAttachmentFile = async (
  uri: string,
  mimeType = 'image/jpeg',
  accountScope?: string,
): Promise<StagedAttachment> =>
  askService('/communications/attachments', {
    method: 'POST',
    body: await imageForm({ uri, mimeType, prefix: 'support' }),
    timeoutMs: 60_000,
    accountScope,
    failure: detailOr('Failed to upload photo'),
    read: stagedAttachment,
  });

export const cancelCommunicationAttachmentFile = (attachmentPath: string, accountScope?: string): Promise<void> =>
  tellService('/communications/attachments/cancel', {
    method: 'POST',
    body: { attachment_path: attachmentPath },
    accountScope,
    failure: detailOr('Failed to remove staged photo'),
  });
