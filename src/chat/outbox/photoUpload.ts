import { getChatImageUploadResumeInfo, uploadChatImage } from '../../media/chatImageUpload';
import { isNetworkIssue } from '../conversation/chatErrors';
import { patchUnsentMessage } from '../conversation/chatSummary';
import type { OutboxItem } from '../conversation/chatTypes';
import { beginChatWork, isChatWorkCurrent } from '../conversation/conversations';
import { getRetryAfter } from './outboxRetry';
import { changeQueuedChatMessage } from './outboxStore';
import { flagsOf } from './queuedMessages';

/** The outcomes of a send, with "busy" for a photo that can't be read as well. */
type UploadOutcome = 'uploaded' | 'unreached' | 'busy' | 'stale';

/** Uploads on their way, by client id. */
const underWay = new Map<string, Promise<UploadOutcome>>();

/** Brings a queued photo to the service; its message follows as the next thing. */
export function uploadQueuedPhoto(matchId: number, item: OutboxItem): Promise<UploadOutcome> {
  const running = underWay.get(item.clientId);
  if (running) return running;
  const uploading = upload(matchId, item).finally(() => underWay.delete(item.clientId));
  underWay.set(item.clientId, uploading);
  return uploading;
}

async function upload(matchId: number, item: OutboxItem): Promise<UploadOutcome> {
  const { clientId, body, mime_type, upload_id = null, upload_url = null } = item;
  const work = beginChatWork(matchId);
  if (!work) return 'stale';
  patchUnsentMessage(work, clientId, { pending: true, failed: false });
  try {
    const result = await uploadChatImage(body, mime_type, { uploadId: upload_id, uploadUrl: upload_url });
    if (!isChatWorkCurrent(work)) return 'stale';
    const place =
      result.kind === 'url'
        ? { body: result.url, upload_id: undefined, upload_url: undefined }
        : { upload_id: result.uploadId, upload_url: result.uploadUrl };
    if (result.kind === 'url') patchUnsentMessage(work, clientId, { body: result.url });
    await changeQueuedChatMessage(matchId, clientId, (queued) => ({
      ...queued,
      ...place,
      status: 'sending',
      retry_count: 0,
      next_retry_at: undefined,
      updatedAt: Date.now(),
    }));
    return 'uploaded';
  } catch (error) {
    if (!isChatWorkCurrent(work)) return 'stale';
    const { uploadId, uploadUrl } = getChatImageUploadResumeInfo(error) ?? {};
    const failure = isNetworkIssue(error) ? 'unreached' : 'busy';
    const afterFailure = (queued: OutboxItem): OutboxItem => ({
      ...queued,
      ...getRetryAfter(failure, queued),
      upload_id: uploadId ?? queued.upload_id,
      upload_url: uploadUrl ?? queued.upload_url,
      updatedAt: Date.now(),
    });
    patchUnsentMessage(work, clientId, flagsOf(afterFailure(item)));
    await changeQueuedChatMessage(matchId, clientId, afterFailure);
    return failure;
  }
}
