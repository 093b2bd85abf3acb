import type { DateSlot } from '../../services/api/dateRecords';
import type { Celebration } from '../../ui/CelebrationOverlay';
import type { IconName } from '../../ui/Icon';
import { type DateMomentKind, nameAndAge, nameOn } from '../dateRules';

export interface DateMomentContent extends Celebration {
  action: string;
  icon: IconName;
}

const LOOK = 'Have a look';

export function momentContent(date: DateSlot, moment: DateMomentKind): DateMomentContent {
  const { them, kind, place, city, slot_label: time } = date;
  const name = nameOn(date);
  const photoUrl = them?.photos[0] ?? null;
  if (moment === 'found') {
    const body = `${time} in ${city}.`;
    return them?.said_yes
      ? { eyebrow: 'YOUR TURN', title: `${name} picked you.`, body, photoUrl, action: LOOK, icon: 'sparkles' }
      : { eyebrow: 'WE FOUND YOU A DATE', title: nameAndAge(date), body, photoUrl, action: LOOK, icon: 'sparkles' };
  }
  const body = `${time}${place ? ` at ${place.name}` : ''}.`;
  if (moment === 'on') {
    const title = `You and ${name}.`;
    return { eyebrow: "IT'S A DATE", title, body, photoUrl, action: 'See the date', icon: 'calendar' };
  }
  const said = { second: 'wants to see you again', invite: 'asked you on a date' }[kind] ?? 'said yes';
  return { eyebrow: 'YOUR TURN', title: `${name} ${said}.`, body, photoUrl, action: LOOK, icon: 'heart' };
}
