import { keyValueStore } from '../../device/keyValueStore';
import type { DateMomentKind } from '../dateRules';

const markerOf = (accountKey: string, dateId: number, moment: DateMomentKind): string =>
  `livoza_date_moment_v1:${accountKey}:${dateId}:${moment}`;

/** When nobody can tell, it is not shown again. */
export const dateMomentSeen = (accountKey: string, dateId: number, moment: DateMomentKind): Promise<boolean> =>
  keyValueStore.getItem(markerOf(accountKey, dateId, moment)).then(
    (mark) => mark === '1',
    () => true,
  );

export function markDateMomentSeen(accountKey: string, dateId: number, moment: DateMomentKind): void {
  keyValueStore.setItem(markerOf(accountKey, dateId, moment), '1').catch(() => {});
}
