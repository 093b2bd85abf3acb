import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { inTurn } from '../services/inTurn';
import { isJsonRecord } from '../services/jsonRecord';
import { getCurrentAuthSessionScope } from '../services/session/authScope';
import { whileSameMember } from '../services/session/sameMember';

const LIFETIME_MS = 48 * 60 * 60 * 1000;

const PREFIX = 'livoza_chat_draft:';
const keyOf = (matchId: number): string => PREFIX + matchId;

/** Drafts outlast a sign-out; each is shown to its writer alone. */
export const isChatDraft = (key: string): boolean => key.startsWith(PREFIX);

const currentOwner = (): string | undefined => getCurrentAuthSessionScope()?.accountKey;

/** One without an owner is of an earlier version, which kept only those of the member who was signed in. */
const isForeign = (draft: unknown, owner: string | undefined): boolean =>
  isJsonRecord(draft) && Boolean(draft.owner) && draft.owner !== owner;

/** Follows a member whose account key changed. */
export async function moveChatDrafts(oldOwner: string, newOwner: string): Promise<void> {
  for (const key of (await keyValueStore.getAllKeys()).filter(isChatDraft)) {
    await inTurn(key, async () => {
      const draft = parseJson(await keyValueStore.getItem(key));
      if (!isJsonRecord(draft) || draft.owner !== oldOwner) return;
      await keyValueStore.setItem(key, JSON.stringify({ ...draft, owner: newOwner }));
    });
  }
}

/** Deletes the drafts of an account that is no more. Those of other members on this phone stay. */
export async function forgetChatDrafts(accountKey: string): Promise<void> {
  const drafts = await keyValueStore.multiGet((await keyValueStore.getAllKeys()).filter(isChatDraft));
  await keyValueStore.multiRemove(
    [...drafts].flatMap(([key, text]) => (isForeign(parseJson(text), accountKey) ? [] : [key])),
  );
}

/** The text that the member left unsent; empty when there is none, or it is too old. */
export async function loadChatDraft(matchId: number): Promise<string> {
  const key = keyOf(matchId);
  const stored = await inTurn(key, () => keyValueStore.getItem(key)).catch(() => null);
  const draft = parseJson(stored);
  if (!isJsonRecord(draft) || isForeign(draft, currentOwner())) return '';
  const { body, updatedAt } = draft;
  const isFresh = typeof updatedAt === 'number' && Date.now() - updatedAt <= LIFETIME_MS;
  if (typeof body === 'string' && body && isFresh) return body;
  await clearChatDraft(matchId);
  return '';
}

/** Writes follow each other, so that the last one stands. */
export const saveChatDraft = (matchId: number, body: string): Promise<void> =>
  inTurn(keyOf(matchId), async () => {
    const key = keyOf(matchId);
    const owner = currentOwner();
    if (body.trimEnd()) return keyValueStore.setItem(key, JSON.stringify({ body, updatedAt: Date.now(), owner }));
    // Of two who share a phone and have met, the other one may have left theirs here.
    const stored = parseJson(await keyValueStore.getItem(key).catch(() => null));
    if (!isForeign(stored, owner)) await keyValueStore.removeItem(key);
  }).catch(() => {});

export const clearChatDraft = (matchId: number): Promise<void> => saveChatDraft(matchId, '');

const SAVE_AFTER_MS = 250;

/** The text that is being written in one chat, saved a moment after each change. */
export function createChatDraft(matchId: number) {
  let text = '';
  let isLoaded = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isSameMember = whileSameMember();
  /** Saves nothing before the stored text has come, which it would replace, nor after the wipe of a sign-out. */
  const save = (): void => {
    clearTimeout(timer);
    if (isLoaded && isSameMember()) void saveChatDraft(matchId, text);
  };
  return {
    read: () => text,
    save,
    change(next: string): void {
      text = next;
      clearTimeout(timer);
      timer = setTimeout(save, SAVE_AFTER_MS);
    },
    /** Gives the text to go on with: the stored one, unless the member was faster. */
    async load(): Promise<string> {
      const stored = await loadChatDraft(matchId);
      isLoaded = true;
      if (text) save();
      else text = stored;
      return text;
    },
  };
}
