import { keepDraft, restoreDraft } from '../services/draft';
import { textsByName } from '../services/requests/replyShapes';
import type { DailyDay } from './dailyState';

const KEY_PREFIX = 'livoza_daily_messages_v1:';

export const typeMessage = ({ messages }: DailyDay, introductionId: number, text: string): void =>
  messages.setState({ [introductionId]: text });

/**
 * Whenever the member looks away: the system may close the app then. What was kept before is read first, and nothing is
 * dropped before there is a day that says who still waits.
 */
export const keepMessages = ({ state, messages }: DailyDay): Promise<unknown> =>
  keepDraft(KEY_PREFIX, () => {
    const { today } = state.getState();
    const isWaiting = (introductionId: string) =>
      !today || today.introductions.some(({ id, status }) => status === 'pending' && String(id) === introductionId);
    const unsent = Object.entries(messages.getState()).filter(([id, text]) => text && isWaiting(id));
    return unsent.length > 0 ? Object.fromEntries(unsent) : null;
  });

export const resumeMessages = ({ messages }: DailyDay): Promise<unknown> =>
  restoreDraft(KEY_PREFIX, {
    read: textsByName,
    take: (kept) => messages.setState((typed) => ({ ...kept, ...typed })),
  });
