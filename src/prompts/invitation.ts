import { keyValueStore } from '../device/keyValueStore';
import { type QuietTabTurn, takeTurnAfter } from './quietTabTurn';

interface Invitation extends Omit<QuietTabTurn, 'decide'> {
  /** The entry that tells that the account has seen it on this phone. */
  marker: string;
  /** Asked first, and again when the moment has come. */
  isWanted: () => Promise<boolean>;
  /** Others go first: the turn is given up. */
  standsBack?: () => boolean;
}

/** Invites a member to something once, in a quiet moment. Gives the function that ends the wait. */
export function inviteOnce({ marker, isWanted, standsBack, show, ...turn }: Invitation): () => void {
  return takeTurnAfter(async () => {
    if ((await keyValueStore.getItem(marker)) || !(await isWanted())) return null;
    return {
      ...turn,
      decide: async () => (standsBack?.() ? 'never' : (await isWanted()) ? 'show' : 'later'),
      show: () => {
        keyValueStore.setItem(marker, String(Date.now())).catch(() => {});
        show();
      },
    };
  });
}
