import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { textsByName } from '../services/requests/replyShapes';
import { atMemberEntry } from '../services/session/memberStorage';
import type { DailyDay } from './dailyState';

const KEY_PREFIX = 'livoza_daily_messages_v1:';

export const typeMessage = ({ messages }: DailyDay, introductionId: number, text: string): void =>
  messages.setState({ [introductionId]: text });

/**
 * Whenever the member looks away: the system may close the app then. What was kept before is read first, and nothing is
 * dropped before there is a day that says who still waits.
 */
export async function keepMessages({ state, messages }: DailyDay): Promise<void> {
  await atMemberEntry(KEY_PREFIX, (key) => {
    const { today } = state.getState();
    const isWaiting = (introductionId: string) =>
      !today || today.introductions.some(({ id, status }) => status === 'pending' && String(id) === introductionId);
    const unsent = Object.entries(messages.getState()).filter(([id, text]) => text && isWaiting(id));
    return unsent.length > 0
      ? keyValueStore.setItem(key, JSON.stringify(Object.fromEntries(unsent)))
      : keyValueStore.removeItem(key);
  });
}

export async function resumeMessages({ messages }: DailyDay): Promise<void> {
  await atMemberEntry(KEY_PREFIX, async (key) => {
    const kept = textsByName(parseJson(await keyValueStore.getItem(key)));
    messages.setState((typed) => ({ ...kept, ...typed }));
  });
}
