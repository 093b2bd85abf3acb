export const WHEEL_ROW_HEIGHT = 48;

export interface DateValue {
  year: number;
  /** 1 to 12 */
  month: number;
  day: number;
}

export const daysInMonth = (year: number, month: number): number => new Date(Date.UTC(year, month, 0)).getUTCDate();

/** The same month with a day that it has. */
export const withExistingDay = (date: DateValue): DateValue => ({
  ...date,
  day: Math.min(date.day, daysInMonth(date.year, date.month)),
});

/** The row nearest to the middle; halfway between two, the later one. */
export const rowAtOffset = (offset: number, rowCount: number): number =>
  Math.max(0, Math.min(rowCount - 1, Math.round(offset / WHEEL_ROW_HEIGHT)));
