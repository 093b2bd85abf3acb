import { type ConversationOpeners, fetchConversationOpeners } from '../services/api/messagesApi';
import { onSessionCleared } from '../services/session/sessionStore';
import type { IconName } from '../ui/Icon';

export type Opener = ConversationOpeners['openers'][number];

const loads = new Map<number, Promise<readonly Opener[]>>();

/** They speak of the other person: of two who share a phone, the next member may be that one. */
onSessionCleared(() => loads.clear());

/** Suggested first messages. Asked for until they come; without them the chat is as good as with them. */
export function loadOpeners(matchId: number): Promise<readonly Opener[]> {
  const known = loads.get(matchId);
  if (known) return known;
  const load = fetchConversationOpeners(matchId).then(
    ({ openers }) => openers,
    () => {
      if (loads.get(matchId) === load) loads.delete(matchId);
      return [];
    },
  );
  loads.set(matchId, load);
  return load;
}

const ICONS: Readonly<Record<string, IconName>> = {
  playful: 'happy-outline',
  curious: 'help-circle-outline',
  flirty: 'flame-outline',
};

export const openerIcon = ({ tone }: Opener): IconName => ICONS[tone] ?? 'sparkles-outline';
