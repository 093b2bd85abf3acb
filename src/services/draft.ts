import { createStore, type StoreApi } from 'zustand/vanilla';
import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { textsByName } from './requests/replyShapes';
import { atMemberEntry } from './session/memberStorage';

export interface Draft<Fields> {
  state: StoreApi<Fields>;
  change: (change: Partial<Fields>) => void;
  /** The service has it. */
  finish: () => void;
}

interface DraftForm<Fields> {
  blank: () => Fields;
  /** Something in it is worth keeping. */
  isWritten: (fields: Fields) => boolean;
}

/** Texts that are being written, kept on the phone until the service has them. */
export function openDraft<Fields extends Record<string, string>>(
  prefix: string,
  { blank, isWritten }: DraftForm<Fields>,
): Draft<Fields> {
  const state = createStore(blank);
  void atMemberEntry(prefix, async (key) => {
    const stored = textsByName(parseJson(await keyValueStore.getItem(key)));
    // What was typed meanwhile is newer.
    if (stored && !isWritten(state.getState())) state.setState(stored as Partial<Fields>);
  });
  const change = (next: Partial<Fields>): void => {
    state.setState(next);
    void atMemberEntry(prefix, (key) => {
      const latest = state.getState();
      return isWritten(latest) ? keyValueStore.setItem(key, JSON.stringify(latest)) : keyValueStore.removeItem(key);
    });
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
