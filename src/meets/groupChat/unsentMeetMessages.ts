import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import { isJsonRecord } from '../../services/jsonRecord';
import { atMemberEntry, readMemberEntry } from '../../services/session/memberStorage';

/** Written by the member, and not yet known to be at the service. */
export interface UnsentMeetMessage {
  /** The service takes what comes with the same one again for the same message. */
  clientId: string;
  body: string;
  writtenAt: string;
  isSending: boolean;
}

/** What the member has written in one group chat, and would miss. */
export interface OwnMeetWriting {
  draft: string;
  unsent: readonly UnsentMeetMessage[];
}

export const NOTHING_WRITTEN: OwnMeetWriting = { draft: '', unsent: [] };

const KEY_PREFIX = 'livoza_meet_chat:';
const entryOf = (eventId: number): string => `${KEY_PREFIX}${eventId}:`;

export const saveOwnWriting = (eventId: number, { draft, unsent }: OwnMeetWriting): Promise<unknown> =>
  atMemberEntry(entryOf(eventId), (key) =>
    draft.trim() || unsent.length > 0
      ? keyValueStore.setItem(key, JSON.stringify({ draft, unsent }))
      : keyValueStore.removeItem(key),
  );

function readWriting(text: string | null): OwnMeetWriting {
  const stored = parseJson(text);
  // Only this file writes them, so that a record has all of its fields.
  return isJsonRecord(stored) ? (stored as unknown as OwnMeetWriting) : NOTHING_WRITTEN;
}

export async function loadOwnWriting(eventId: number): Promise<OwnMeetWriting> {
  const writing = readWriting(await readMemberEntry(entryOf(eventId)));
  if (writing === NOTHING_WRITTEN) return writing;
  // The app ended while they were on their way.
  return { ...writing, unsent: writing.unsent.map((message) => ({ ...message, isSending: false })) };
}

/** In all group chats. */
export async function countUnsentMeetMessages(): Promise<number> {
  const keys = (await keyValueStore.getAllKeys()).filter((key) => key.startsWith(KEY_PREFIX));
  const chats = await keyValueStore.multiGet(keys);
  return [...chats.values()].flatMap((text) => readWriting(text).unsent).length;
}
