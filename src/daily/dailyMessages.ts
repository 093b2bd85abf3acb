import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { textsByName } from '../services/requests/replyShapes';
import { atMemberEntry } from '../services/session/memberEntry';
import type { DailyDay } from './dailyState';

const KEY_PREFIX = 'livoza_daily_messages_v1:';

export const typeMessage = ({ messages }: DailyDay, introductionId: number, text: string): void =>
  messages.setState({ [introductionId]: text });

/** Whenever the member looks away: the system may close the app then. */
export async function keepMessages({ state, messages }: DailyDay): Promise<void> {
  const typed = messages.getState();
  const unsent = (state.getState().today?.introductions ?? []).flatMap(({ id, status }) =>
    status === 'pending' && typed[id] ? [[id, typed[id]]] : [],
  );
  await atMemberEntry(KEY_PREFIX, (key) =>
    unsent.length > 0
      ? keyValueStore.setItem(key, JSON.stringify(Object.fromEntries(unsent)))
      : keyValueStore.removeItem(key),
  );
}

export async function resumeMessages({ messages }: DailyDay): Promise<void> {
  const kept = textsByName(parseJson(await atMemberEntry(KEY_PREFIX, (key) => keyValueStore.getItem(key))));
  messages.setState((typed) => ({ ...kept, ...typed }));
}
