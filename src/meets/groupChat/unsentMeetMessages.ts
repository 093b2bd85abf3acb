import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import { inTurn } from '../../services/inTurn';
import { isJsonRecord } from '../../services/jsonRecord';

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
const keyOf = (eventId: number): string => `${KEY_PREFIX}${eventId}`;

/** Writes follow each other, so that the last one stands. */
export const saveOwnWriting = (eventId: number, { draft, unsent }: OwnMeetWriting): Promise<void> =>
  inTurn(keyOf(eventId), () =>
    draft.trim() || unsent.length > 0
      ? keyValueStore.setItem(keyOf(eventId), JSON.stringify({ draft, unsent }))
      : keyValueStore.removeItem(keyOf(eventId)),
  ).catch(() => {});

export async function loadOwnWriting(eventId: number): Promise<OwnMeetWriting> {
  const stored = parseJson(await inTurn(keyOf(eventId), () => keyValueStore.getItem(keyOf(eventId))).catch(() => null));
  // Only this file writes them, so that a record has all of its fields.
  if (!isJsonRecord(stored)) return NOTHING_WRITTEN;
  const { draft, unsent } = stored as unknown as OwnMeetWriting;
  // The app ended while they were on their way.
  return { draft, unsent: unsent.map((message) => ({ ...message, isSending: false })) };
}

/** In all group chats. */
export async function countUnsentMeetMessages(): Promise<number> {
  const keys = (await keyValueStore.getAllKeys()).filter((key) => key.startsWith(KEY_PREFIX));
  const chats = await Promise.all(keys.map((key) => loadOwnWriting(Number(key.slice(KEY_PREFIX.length)))));
  return chats.flatMap(({ unsent }) => unsent).length;
}
