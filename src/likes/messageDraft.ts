import { createStore, type StoreApi } from 'zustand/vanilla';
import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { atMemberEntry } from '../services/memberEntry';
import { type Read, recordOf, text } from '../services/replyShapes';

const KEY_PREFIX = 'livoza_message_draft_v1:';
export const MESSAGE_MAX_LENGTH = 2000;

const storedDraft = recordOf({ text, clientId: text });

export interface MessageDraft {
  state: StoreApi<Read<typeof storedDraft>>;
  write: (text: string) => void;
  /** The message has arrived. */
  finish: () => void;
}

/**
 * A message that is being written, kept on the phone until it has arrived. Each try to send it carries the same client
 * id, also after a restart: that is how the service knows a message that it already has.
 */
export function openMessageDraft(name: string, idPrefix: string): MessageDraft {
  const blank = () => ({
    text: '',
    clientId: `${idPrefix}-${Date.now()}-${Math.random().toString(36).slice(2, 10)}`,
  });
  const state = createStore(blank);
  const atEntry = <Result>(work: (key: string) => Promise<Result>) => atMemberEntry(`${KEY_PREFIX}${name}:`, work);

  void atEntry(async (key) => {
    const stored = storedDraft(parseJson(await keyValueStore.getItem(key)));
    // What was typed meanwhile is newer.
    if (stored && !state.getState().text) state.setState(stored);
  });
  const change = (next: Partial<Read<typeof storedDraft>>): void => {
    state.setState(next);
    void atEntry((key) => {
      const latest = state.getState();
      return latest.text ? keyValueStore.setItem(key, JSON.stringify(latest)) : keyValueStore.removeItem(key);
    });
  };
  return { state, write: (typed) => change({ text: typed }), finish: () => change(blank()) };
}
