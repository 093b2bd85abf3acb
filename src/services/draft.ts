import { createStore, type StoreApi } from 'zustand/vanilla';
import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import type { Reader } from './requests/replyShapes';
import { atMemberEntry } from './session/memberStorage';

/** Asks for the draft when all earlier work on it has ended; null when there is nothing left to keep. */
export const keepDraft = (prefix: string, latest: () => object | null): Promise<unknown> =>
  atMemberEntry(prefix, (key) => {
    const draft = latest();
    return draft ? keyValueStore.setItem(key, JSON.stringify(draft)) : keyValueStore.removeItem(key);
  });

interface KeptDraft<Fields> {
  read: Reader<Fields>;
  /** Called before anything newer is kept. */
  take: (kept: Fields) => void;
}

export const restoreDraft = <Fields>(prefix: string, { read, take }: KeptDraft<Fields>): Promise<unknown> =>
  atMemberEntry(prefix, async (key) => {
    await moveNamelessEntry(prefix, key);
    const kept = read(parseJson(await keyValueStore.getItem(key)));
    if (kept !== undefined) take(kept);
  });

/** Earlier versions kept some drafts without a name, behind which nobody else's can lie. */
async function moveNamelessEntry(prefix: string, key: string): Promise<void> {
  const nameless = prefix.replace(/:$/, '');
  const left = await keyValueStore.getItem(nameless);
  if (left === null) return;
  if ((await keyValueStore.getItem(key)) === null) await keyValueStore.setItem(key, left);
  await keyValueStore.removeItem(nameless);
}

export interface Draft<Fields> {
  state: StoreApi<Fields>;
  change: (change: Partial<Fields>) => void;
  /** The service has it. */
  finish: () => void;
}

interface DraftForm<Fields> {
  read: Reader<Partial<Fields>>;
  blank: () => Fields;
  /** Something in it is worth keeping. */
  isWritten: (fields: Fields) => boolean;
}

/** What is being written, kept on the phone until the service has it. */
export function openDraft<Fields extends object | null>(
  prefix: string,
  { read, blank, isWritten }: DraftForm<Fields>,
): Draft<Fields> {
  const state = createStore(blank);
  void restoreDraft(prefix, {
    read,
    take(kept) {
      // What was typed meanwhile is newer.
      if (!isWritten(state.getState())) state.setState(kept);
    },
  });
  const change = (next: Partial<Fields>): void => {
    state.setState(next);
    void keepDraft(prefix, () => (isWritten(state.getState()) ? state.getState() : null));
  };
  const finish = (): void => {
    const sent = JSON.stringify(state.getState());
    state.setState(blank());
    // The member may have come back meanwhile, and be writing the next one.
    void atMemberEntry(prefix, async (key) => {
      if ((await keyValueStore.getItem(key)) === sent) await keyValueStore.removeItem(key);
    });
  };
  return { state, change, finish };
}
