import { textOrEmpty } from '../services/requests/replyShapes';

/** A day of the calendar, months from 1 to 12. */
export interface BirthdayValue {
  year: number;
  month: number;
  day: number;
}

export const YOUNGEST_MEMBER = 18;
const OLDEST_MEMBER = 100;

/** Completed years on the phone's calendar. */
export function birthdayAge({ year, month, day }: BirthdayValue, today = new Date()): number {
  const monthsAhead = month - (today.getMonth() + 1);
  const isStillAhead = monthsAhead > 0 || (monthsAhead === 0 && day > today.getDate());
  return today.getFullYear() - year - (isStillAhead ? 1 : 0);
}

function isRealDate({ year, month, day }: BirthdayValue): boolean {
  const date = new Date(year, month - 1, day);
  return date.getFullYear() === year && date.getMonth() === month - 1 && date.getDate() === day;
}

/** Whether a member can have it. */
export function isEligibleBirthday(birthday: BirthdayValue, today = new Date()): boolean {
  const age = birthdayAge(birthday, today);
  return isRealDate(birthday) && age >= YOUNGEST_MEMBER && age <= OLDEST_MEMBER;
}

/** The birthday of a text like 1990-05-17, if a member can have it. */
export function parseEligibleBirthday(text: string | null | undefined, today = new Date()): BirthdayValue | null {
  const parts = /^([0-9]{4})-([0-9]{2})-([0-9]{2})$/.exec(textOrEmpty(text).trim());
  if (!parts) return null;
  const birthday = { year: Number(parts[1]), month: Number(parts[2]), day: Number(parts[3]) };
  return isEligibleBirthday(birthday, today) ? birthday : null;
}

export const serializeBirthday = ({ year, month, day }: BirthdayValue): string =>
  [String(year).padStart(4, '0'), String(month).padStart(2, '0'), String(day).padStart(2, '0')].join('-');
