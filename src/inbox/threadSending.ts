import { showAlert } from '../device/alert';
import { quietly } from '../device/localStore';
import type { PickerResult } from '../device/photoLibraryTypes';
import { uploadCommunicationAttachment } from '../media/chatImageUpload';
import {
  IMAGE_ONLY_MEDIA_TYPES,
  launchImageLibraryWithFallback,
  splitPickedImageAssets,
  takeInterruptedPick,
} from '../media/photoPicking';
import {
  type CommunicationThreadDetail,
  cancelCommunicationAttachmentFile,
  createSupportThread,
  fetchCommunicationThread,
  fetchCommunicationThreads,
  replyCommunicationThread,
} from '../services/api/inboxApi';
import { isNotTaken } from '../services/requests/apiErrors';
import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { loadCommunicationThreads } from './communicationsStore';
import { changeDraft, forgetArrivedDraft, hasArrived, type InboxThread, isSeen, showThread } from './inboxThread';
import {
  draftKey,
  EMPTY_DRAFT,
  loadThreadDraft,
  saveThreadDraft,
  type ThreadDraft,
  type UnsentPhoto,
} from './threadDraft';

const pickPurpose = ({ threadId }: InboxThread): string => `inbox:${threadId ?? 'new'}`;

/** What was left unsent when the app ended, also a photo that was just being chosen. */
export async function restoreDraft(view: InboxThread): Promise<void> {
  const stored = await loadThreadDraft(draftKey(view.threadId));
  if (view.state.getState().draft === EMPTY_DRAFT) {
    view.state.setState({ draft: stored });
    forgetArrivedDraft(view);
  }
  takePhoto(view, await takeInterruptedPick(pickPurpose(view)));
}

/** The member leaves without sending. */
export function discardDraft(view: InboxThread): void {
  removePhoto(view);
  changeDraft(view, EMPTY_DRAFT);
}

export async function choosePhoto(view: InboxThread): Promise<void> {
  const options = { mediaTypes: IMAGE_ONLY_MEDIA_TYPES, allowsEditing: false, quality: 0.8 };
  takePhoto(view, await launchImageLibraryWithFallback(options, pickPurpose(view)));
}

function takePhoto(view: InboxThread, picked: PickerResult | null): void {
  if (!picked || picked.canceled || picked.assets.length === 0) return;
  const [asset] = splitPickedImageAssets(picked.assets).imageAssets;
  if (!asset) {
    showAlert({ title: 'Photos only', message: 'Choose a screenshot or photo to send to Livoza.' });
    return;
  }
  removePhoto(view);
  changeDraft(view, { photo: { uri: asset.uri, mimeType: asset.mimeType || 'image/jpeg' } });
}

export function removePhoto(view: InboxThread): void {
  const { photo } = view.state.getState().draft;
  changeDraft(view, { photo: null });
  if (photo) unstage(view, photo);
}

function unstage({ accountKey }: InboxThread, { stagedPath }: UnsentPhoto): void {
  if (stagedPath) cancelCommunicationAttachmentFile(stagedPath, accountKey).catch(() => {});
}

/** A message has a text, a photo or both, and a new thread is about something. */
export const canSend = ({ threadId }: InboxThread, { subject, body, photo }: ThreadDraft): boolean =>
  (photo !== null || body.trim() !== '') && (threadId !== null || subject.trim() !== '');

/** Gives the id of the thread that the message began, if it began one. */
export async function sendMessage(view: InboxThread): Promise<number | null> {
  const { threadId, state } = view;
  if (state.getState().isSending) return null;
  state.setState({ isSending: true, problem: null });
  try {
    const tried = state.getState().draft;
    const begun = await findEarlierTry(view, tried);
    const draft = begun ? tried : state.getState().draft;
    if (!view.isSameMember() || !canSend(view, draft)) return null;
    const sent = begun ?? (await deliver(view, draft));
    if (!view.isSameMember()) return null;
    finishDraft(view, draft, sent.id);
    showThread(view, sent);
    return threadId === null ? sent.id : null;
  } catch (error) {
    if (view.isSameMember()) tellFailure(view, error);
    return null;
  } finally {
    state.setState({ isSending: false });
  }
}

function tellFailure(view: InboxThread, error: unknown): void {
  const problem = getErrorMessage(error) || 'Could not send message.';
  view.state.setState({ problem });
  // Whoever comes back has the thread loaded anew, which takes that line away.
  if (!isSeen(view) && !isAccountUnavailableError(error)) showAlert({ title: 'Your message', message: problem });
}

/** The answer to the last try may have been lost alone. Gives the thread that this try began. */
async function findEarlierTry(view: InboxThread, draft: ThreadDraft): Promise<CommunicationThreadDetail | null> {
  const { sentAfter } = draft;
  if (sentAfter === null) return null;
  if (view.threadId !== null) {
    const thread = await fetchCommunicationThread(view.threadId);
    if (view.isSameMember()) showThread(view, thread);
    return null;
  }
  const threads = await fetchCommunicationThreads();
  const later = threads.find(({ id, subject }) => id > sentAfter && subject === draft.subject.trim());
  const thread = later && (await fetchCommunicationThread(later.id));
  return thread && hasArrived(draft, thread) ? thread : null;
}

async function deliver(view: InboxThread, draft: ThreadDraft): Promise<CommunicationThreadDetail> {
  const { accountKey, threadId, state } = view;
  const body = draft.body.trim();
  const photo = draft.photo && (await stage(view, draft.photo));
  try {
    const known =
      threadId === null ? quietly(() => loadCommunicationThreads(accountKey)) : state.getState().thread?.messages;
    changeDraft(view, { sentAfter: Math.max(0, ...(known ?? []).map(({ id }) => id)) });
    if (threadId === null) return await createSupportThread(draft.subject.trim(), body, photo?.stagedPath, accountKey);
    return await replyCommunicationThread(threadId, body, photo?.stagedPath, accountKey);
  } catch (error) {
    if (isNotTaken(error)) {
      // A refusal is clear, and what it refused may be the photo.
      changeDraft(view, { sentAfter: null, photo: draft.photo && { ...draft.photo, stagedPath: undefined } });
      if (photo) unstage(view, photo);
    }
    throw error;
  }
}

/** The next try takes what the service has already. */
async function stage(view: InboxThread, photo: UnsentPhoto): Promise<UnsentPhoto> {
  if (photo.stagedPath) return photo;
  const { attachmentPath, mimeType } = await uploadCommunicationAttachment(photo.uri, photo.mimeType, view.accountKey);
  const staged = { ...photo, mimeType, stagedPath: attachmentPath };
  changeDraft(view, { photo: staged });
  return staged;
}

/** What the member went on writing during a long send stays; in a new thread, it moves there. */
function finishDraft(view: InboxThread, sent: ThreadDraft, threadId: number): void {
  const { body } = view.state.getState().draft;
  const rest = { ...EMPTY_DRAFT, body: body === sent.body ? '' : body };
  if (view.threadId === null) {
    changeDraft(view, EMPTY_DRAFT);
    void saveThreadDraft(draftKey(threadId), rest);
  } else changeDraft(view, rest);
}
