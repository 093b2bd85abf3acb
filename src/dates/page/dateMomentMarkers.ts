import { keyValueStore } from '../../device/keyValueStore';
import { DATE_MOMENT_KEY_PREFIX } from '../../prompts/promptKeys';
import type { DateMomentKind } from '../dateRules';

const markerOf = (accountKey: string, dateId: number, moment: DateMomentKind): string =>
  `${DATE_MOMENT_KEY_PREFIX}${accountKey}:${dateId}:${moment}`;

/** Whether a moment was shown before; when nobody can tell, it counts as shown. */
export const dateMomentSeen = (accountKey: string, dateId: number, moment: DateMomentKind): Promise<boolean> =>
  keyValueStore.getItem(markerOf(accountKey, dateId, moment)).then(
    (mark) => mark === '1',
    () => true,
  );

export function markDateMomentSeen(accountKey: string, dateId: number, moment: DateMomentKind): void {
  keyValueStore.setItem(markerOf(accountKey, dateId, moment), '1').catch(() => {});
}
