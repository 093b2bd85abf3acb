import { moveCachedImage } from '../../media/imageCache';
import { cancelChatImageUpload, type ServerChatMessage, sendMessageRest } from '../../services/api/messagesApi';
import { traceFreshness } from '../../services/freshnessTrace';
import { endChatConversation, takeServiceMessages } from '../conversation/chatEngine';
import { getErrorStatus } from '../conversation/chatErrors';
import { patchUnsentMessage } from '../conversation/chatSummary';
import type { OutboxItem } from '../conversation/chatTypes';
import { isConversationEndedError } from '../conversation/conversationEnded';
import { beginChatWork, type ChatWork, isChatWorkCurrent, readChatMessages } from '../conversation/conversations';
import { toDisplayMessage } from '../conversation/messageRules';
import { isChatOpen } from '../conversation/openChats';
import {
  isChatImageStoragePendingError,
  isExpiredChatImageSessionError,
  isNoLongerPendingChatImageSessionError,
} from './chatImageErrors';
import { getRetryAfter, judgeSendFailure, type SendFailure } from './outboxRetry';
import { changeQueuedChatMessage, removeQueuedChatMessages } from './outboxStore';
import { flagsOf } from './queuedMessages';

/**
 * "stale": the account changed or the conversation ended meanwhile, and the answer was dropped; "upload_again": the
 * service no longer has the photo.
 */
type SendOutcome = 'sent' | 'ended' | 'stale' | 'upload_again' | SendFailure;

const MOST_LOST_UPLOADS = 3;

/** Messages on their way, by client id. */
const underWay = new Map<string, Promise<SendOutcome>>();

/**
 * Sends a queued message and records the outcome: in the conversation, the outbox and the lists. A closing chat and
 * the flush that takes over from it may both ask for the same message; they share one request and one outcome.
 */
export function sendQueuedChatMessage(matchId: number, item: OutboxItem): Promise<SendOutcome> {
  const running = underWay.get(item.clientId);
  if (running) return running;
  const sending = send(matchId, item).finally(() => underWay.delete(item.clientId));
  void sending.then(
    (outcome) => (outcome === 'sent' ? keepSentPhoto(matchId, item) : undefined),
    () => {},
  );
  underWay.set(item.clientId, sending);
  return sending;
}

async function send(matchId: number, item: OutboxItem): Promise<SendOutcome> {
  const work = beginChatWork(matchId);
  if (!work) return 'stale';
  if (wasDelivered(matchId, item)) {
    await removeQueuedChatMessages(matchId, new Set([item.clientId]));
    return 'sent';
  }
  let reply: ServerChatMessage;
  try {
    const extras = {
      client_id: item.clientId,
      reply_to_id: findQuotedId(matchId, item),
      message_type: item.message_type,
      image_upload_id: item.upload_id,
      sticker_id: item.sticker_id,
      media_width: item.media_width,
      media_height: item.media_height,
      opener_id: item.opener_id,
    };
    reply = await sendMessageRest(matchId, item.body, extras, work.scope.accountKey);
  } catch (error) {
    return isChatWorkCurrent(work) ? recordFailure(work, item, error) : 'stale';
  }
  if (!isChatWorkCurrent(work)) return 'stale';
  recordSent(work, item, reply);
  return 'sent';
}

/**
 * A quoted message that wasn't sent yet when it was answered has its service id by now, since a conversation leaves in
 * order. Null when it never got one.
 */
function findQuotedId(matchId: number, { reply_to_id, reply_to_client_id }: OutboxItem): number | null {
  if (!reply_to_id || reply_to_id > 0) return reply_to_id ?? null;
  const quoted = readChatMessages(matchId).find(
    ({ sender, client_id }) => sender === 'me' && client_id === reply_to_client_id,
  );
  return quoted && quoted.id > 0 ? quoted.id : null;
}

/** The live echo may have come without the reply, or the app was killed before the outbox heard of it. */
const wasDelivered = (matchId: number, item: OutboxItem): boolean => findDelivered(matchId, item) !== undefined;

const findDelivered = (matchId: number, { clientId }: OutboxItem) =>
  readChatMessages(matchId).find(({ id, sender, client_id }) => id > 0 && sender === 'me' && client_id === clientId);

/** Moves a sent photo to its lasting address: its upload was kept under the one that it was sent to. */
async function keepSentPhoto(matchId: number, item: OutboxItem): Promise<void> {
  const body = item.upload_url && findDelivered(matchId, item)?.body;
  if (item.upload_url && body) await moveCachedImage(item.upload_url, body);
}

function recordSent(work: ChatWork, item: OutboxItem, reply: ServerChatMessage): void {
  const { matchId } = work;
  const message = toDisplayMessage(
    {
      ...reply,
      client_id: item.clientId,
      message_type: reply.message_type || item.message_type,
      media_width: reply.media_width ?? item.media_width ?? null,
      media_height: reply.media_height ?? item.media_height ?? null,
      reply_to_id: reply.reply_to_id ?? findQuotedId(matchId, item),
      reply_preview: reply.reply_preview ?? item.reply_preview ?? null,
      created_at: reply.created_at || item.createdAt,
    },
    'me',
  );
  // The member deleted it while it was on its way.
  if (takeServiceMessages(work, [message]) === 0) return;
  if (isChatOpen(matchId)) return;
  traceFreshness('chat', 'send_ack_background', {
    match_id: matchId,
    client_id: item.clientId,
    message_type: item.message_type,
  });
}

async function recordFailure(work: ChatWork, item: OutboxItem, error: unknown): Promise<SendOutcome> {
  const { matchId } = work;
  if (isConversationEndedError(error)) {
    endChatConversation(matchId);
    return 'ended';
  }
  // The answer was lost, but the live echo has brought the message.
  if (wasDelivered(matchId, item)) return 'sent';
  const isUploadGone = await giveUpLapsedUpload(item, error);
  const isOpen = isChatOpen(matchId);
  const lostUploads = (item.lost_uploads ?? 0) + Number(isUploadGone);
  // A photo that never stays would be uploaded for ever, and hold back all that was written after it.
  const outcome = lostUploads > MOST_LOST_UPLOADS ? 'refused' : 'upload_again';
  const failure = isUploadGone ? outcome : judgeSendFailure(error, item, isOpen);
  const afterFailure = (queued: OutboxItem): OutboxItem => ({
    ...queued,
    ...(failure === 'refused' ? { status: 'failed', next_retry_at: undefined } : getRetryAfter(failure, queued)),
    ...(failure === 'upload_again' && { status: 'uploading' }),
    ...(isUploadGone && { upload_id: undefined, upload_url: undefined }),
    lost_uploads: lostUploads || undefined,
    updatedAt: Date.now(),
  });
  if (!patchUnsentMessage(work, item.clientId, flagsOf(afterFailure(item)))) return 'stale';
  if (failure === 'refused' && item.upload_id && !isUploadGone)
    void cancelChatImageUpload(item.upload_id).catch(() => {});
  await changeQueuedChatMessage(matchId, item.clientId, afterFailure);
  if (failure === 'refused' && !isOpen) {
    traceFreshness('chat', 'send_failed_background', {
      match_id: matchId,
      client_id: item.clientId,
      status: getErrorStatus(error),
    });
  }
  return failure;
}

/** True when the photo must be uploaded once more, from its file on the phone. */
async function giveUpLapsedUpload({ upload_id, retry_count = 0 }: OutboxItem, error: unknown): Promise<boolean> {
  const hasLapsed =
    isExpiredChatImageSessionError(error) || (retry_count >= 1 && isChatImageStoragePendingError(error));
  if (!upload_id || !hasLapsed) return false;
  const isCancelled = await cancelChatImageUpload(upload_id).then(
    () => true,
    () => false,
  );
  return isCancelled || isNoLongerPendingChatImageSessionError(error);
}
