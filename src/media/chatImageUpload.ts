import { uploadCommunicationAttachmentFile } from '../services/api/inboxApi';
import { cancelChatImageUpload, createChatImageUpload, uploadChatImageFile } from '../services/api/messagesApi';
import { isJsonRecord } from '../services/jsonRecord';
import { whileSameMember } from '../services/session/sameMember';
import { keepUploadedImage } from './imageCache';
import { compressChatImage, discardPreparedImage, type PreparedImage } from './imageOptimiser';
import { uploadFileToSignedUrl } from './signedUpload';
import { callsForUploadThroughService, normalizeProfilePhotoUploadErrorMessage, saysOneOf } from './uploadFailures';

export type ChatImageUploadResult =
  /** The message names the session, and the service takes the image from there. */
  { kind: 'session'; uploadId: number; uploadUrl: string } | { kind: 'url'; url: string };

export interface ChatImageUploadResumeInfo {
  uploadId: number | null;
  uploadUrl: string | null;
}

export interface CommunicationAttachmentUploadResult {
  attachmentPath: string;
  mimeType: string;
}

interface UploadSession {
  uploadId: number;
  uploadUrl: string;
}

/** Brings a chat image to the service; with `resume`, into the session that an earlier try left open. */
export async function uploadChatImage(
  uri: string,
  mimeType = 'image/jpeg',
  resume?: ChatImageUploadResumeInfo | null,
): Promise<ChatImageUploadResult> {
  if (!uri) throw new Error('No image URI provided');
  const isSame = whileSameMember();
  const image = await compressChatImage(uri, mimeType);
  try {
    const earlier =
      resume?.uploadId && resume.uploadUrl ? { uploadId: resume.uploadId, uploadUrl: resume.uploadUrl } : null;
    const result = (earlier && (await resumeUpload(image, earlier))) ?? (await startUpload(image));
    if (isSame()) await keepUploadedImage(result.kind === 'url' ? result.url : result.uploadUrl, image.uri);
    return result;
  } finally {
    discardPreparedImage(image, uri);
  }
}

/** Null when the session's address is no longer valid and the session is cleared away. */
async function resumeUpload(image: PreparedImage, session: UploadSession): Promise<ChatImageUploadResult | null> {
  try {
    return await sendInto(session, image);
  } catch (error) {
    if (!saysOneOf(error, ['expired', 'signature', 'http 401', 'http 403'])) throw error;
  }
  await cancelChatImageUpload(session.uploadId).catch((error: unknown) => {
    throw withResumeInfo(error, session);
  });
  return null;
}

async function startUpload(image: PreparedImage): Promise<ChatImageUploadResult> {
  let session: UploadSession;
  try {
    const created = await createChatImageUpload(image.mimeType);
    session = { uploadId: created.upload_id, uploadUrl: created.upload_url };
  } catch (error) {
    if (!callsForUploadThroughService(error)) throw error;
    const message = normalizeProfilePhotoUploadErrorMessage(error);
    console.warn('[photo-upload] chat upload session unavailable, falling back to backend:', message);
    const { url } = await uploadChatImageFile(image.uri, image.mimeType);
    return { kind: 'url', url };
  }
  return sendInto(session, image);
}

async function sendInto(session: UploadSession, image: PreparedImage): Promise<ChatImageUploadResult> {
  try {
    await uploadFileToSignedUrl(session.uploadUrl, image.uri, image.mimeType);
  } catch (error) {
    if (!mayHaveArrived(error)) throw withResumeInfo(error, session);
  }
  return { kind: 'session', ...session };
}

/** The service finds out when the message names the session; sending the image twice would not help. */
const mayHaveArrived = (error: unknown): boolean =>
  saysOneOf(error, [
    'timed out',
    'stalled',
    'interrupted',
    'cancelled',
    'network',
    'cannot reach',
    'http 409',
    'already exists',
    'duplicate',
  ]);

function withResumeInfo(error: unknown, session: UploadSession): Error {
  const failure = error instanceof Error ? error : new Error(String(error || 'Chat image upload failed'));
  return Object.assign(failure, session);
}

/** The session that a failed upload left open, for the next try. */
export function getChatImageUploadResumeInfo(error: unknown): ChatImageUploadResumeInfo | null {
  if (!isJsonRecord(error)) return null;
  const uploadId = typeof error.uploadId === 'number' ? error.uploadId : null;
  const uploadUrl = typeof error.uploadUrl === 'string' && error.uploadUrl ? error.uploadUrl : null;
  return uploadId === null && !uploadUrl ? null : { uploadId, uploadUrl };
}

export async function uploadCommunicationAttachment(
  uri: string,
  mimeType = 'image/jpeg',
  accountScope?: string,
): Promise<CommunicationAttachmentUploadResult> {
  if (!uri) throw new Error('No image URI provided');
  const image = await compressChatImage(uri, mimeType);
  try {
    const staged = await uploadCommunicationAttachmentFile(image.uri, image.mimeType, accountScope);
    return { attachmentPath: staged.attachment_path, mimeType: staged.mime_type };
  } finally {
    discardPreparedImage(image, uri);
  }
}
