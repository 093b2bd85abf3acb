import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import { keepDraft, restoreDraft } from '../../services/draft';
import { flag, listOf, type Read, recordOf, text } from '../../services/requests/replyShapes';

/** Written by the member, and not yet known to be at the service. */
const unsentMeetMessage = recordOf({
  /** The service takes what comes with the same one again for the same message. */
  clientId: text,
  body: text,
  writtenAt: text,
  isSending: flag,
});
export type UnsentMeetMessage = Read<typeof unsentMeetMessage>;

/** What the member has written in one group chat, and would miss. */
const ownMeetWriting = recordOf({ draft: text, unsent: listOf(unsentMeetMessage) });
export type OwnMeetWriting = Read<typeof ownMeetWriting>;

export const NOTHING_WRITTEN: OwnMeetWriting = { draft: '', unsent: [] };

const KEY_PREFIX = 'livoza_meet_chat:';
const entryOf = (eventId: number): string => `${KEY_PREFIX}${eventId}:`;

export const saveOwnWriting = (eventId: number, { draft, unsent }: OwnMeetWriting): Promise<unknown> =>
  keepDraft(entryOf(eventId), () => (draft.trim() || unsent.length > 0 ? { draft, unsent } : null));

export const restoreOwnWriting = (eventId: number, take: (writing: OwnMeetWriting) => void): Promise<unknown> =>
  restoreDraft(entryOf(eventId), {
    read: ownMeetWriting,
    // The app ended while they were on their way.
    take: ({ draft, unsent }) => take({ draft, unsent: unsent.map((one) => ({ ...one, isSending: false })) }),
  });

/** In all group chats. */
export async function countUnsentMeetMessages(): Promise<number> {
  const keys = (await keyValueStore.getAllKeys()).filter((key) => key.startsWith(KEY_PREFIX));
  const chats = await keyValueStore.multiGet(keys);
  return [...chats.values()].flatMap((chat) => ownMeetWriting(parseJson(chat))?.unsent ?? []).length;
}
