import { files } from '../device/files';
import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { inTurn } from '../services/inTurn';
import { isJsonRecord } from '../services/jsonRecord';

export interface UnsentPhoto {
  uri: string;
  mimeType: string;
  /** The name under which the service keeps the photo until a message takes it. */
  stagedPath?: string;
}

/** What the member has not sent yet. */
export interface ThreadDraft {
  /** The subject of a thread that is yet to begin. */
  subject: string;
  body: string;
  photo: UnsentPhoto | null;
  /**
   * The last message of the thread when this was sent, or the last thread when it was to begin one. Until a clear answer
   * comes, a later one may be this.
   */
  sentAfter: number | null;
}

export const EMPTY_DRAFT: ThreadDraft = { subject: '', body: '', photo: null, sentAfter: null };

export const isUnsent = ({ subject, body, photo }: ThreadDraft): boolean =>
  photo !== null || `${subject}${body}`.trim() !== '';

/** A thread's place among the drafts; null: the next thread that the member begins. */
export const draftKey = (threadId: number | null): string => `livoza_inbox_draft:${threadId ?? 'new'}`;

/** Writes follow each other, so that the last one stands. */
export const saveThreadDraft = (key: string, draft: ThreadDraft): Promise<void> =>
  inTurn(key, () =>
    isUnsent(draft) ? keyValueStore.setItem(key, JSON.stringify(draft)) : keyValueStore.removeItem(key),
  ).catch(() => {});

export async function loadThreadDraft(key: string): Promise<ThreadDraft> {
  const stored = parseJson(await inTurn(key, () => keyValueStore.getItem(key)).catch(() => null));
  // Only this file writes them, so that a record has all of its fields.
  if (!isJsonRecord(stored)) return EMPTY_DRAFT;
  const draft = stored as unknown as ThreadDraft;
  // The phone empties the folder of picked photos when it needs room.
  return draft.photo && !files.exists(draft.photo.uri) ? { ...draft, photo: null } : draft;
}
