/*
 * Lets a date be chosen on three wheels for year, month and day. The chosen date lives in state
 * here, is corrected to a day that exists, and goes to the owner with each move of a wheel. The
 * day wheel gets its rows from the shown year and month.
 */
import { useEffect, useState } from 'react';
import { WheelColumn, type WheelItem } from './WheelColumn';
import { WheelGroup } from './WheelGroup';
import { type DateValue, daysInMonth, withExistingDay } from './wheelRules';

const OLDEST_AGE = 100;
const YOUNGEST_AGE = 18;

/**
 * Months count from 1 here, unlike those of `Date`, hence the + 1 where today's month is read
 * below.
 */
const MONTHS: readonly WheelItem[] = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
].map((label, index) => ({ label, value: index + 1 }));

/**
 * Both ends are included: 1 and 3 give 1, 2, 3. A last number below the first gives an empty list.
 */
const numbers = (first: number, last: number): WheelItem[] =>
  Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => ({
    label: String(first + index),
    value: first + index,
  }));

interface DateWheelPickerProps {
  /** The date at which the wheels start; a later change doesn't move them. */
  value?: Partial<DateValue> | null;
  /**
   * A start date that exists isn't reported: the first call then comes with the first move of a
   * wheel.
   */
  onValueChange: (year: number, month: number, day: number) => void;
  minYear?: number;
  maxYear?: number;
}

export function DateWheelPicker({
  value,
  onValueChange,
  minYear: givenMinYear,
  maxYear: givenMaxYear,
}: DateWheelPickerProps) {
  const thisYear = new Date().getFullYear();
  const minYear = givenMinYear ?? thisYear - OLDEST_AGE;
  // In the year 2030 the wheels would run from 1930 to 2012 by default.
  const maxYear = givenMaxYear ?? thisYear - YOUNGEST_AGE;
  const [date, setDate] = useState<DateValue>(() => {
    const today = new Date();
    return {
      year: value?.year ?? maxYear,
      month: value?.month ?? today.getMonth() + 1,
      day: value?.day ?? today.getDate(),
    };
  });
  const shown = withExistingDay(date);

  // Starts from the shown date and not the stored one. Going from 31 January to April makes 31
  // April, which is corrected before it is stored and reported.
  const choose = (change: Partial<DateValue>) => {
    const next = withExistingDay({ ...shown, ...change });
    setDate(next);
    onValueChange(next.year, next.month, next.day);
  };

  // Runs after each render but calls `choose` only while the days differ. That stores the
  // corrected date, so the next run finds them equal and stops.
  useEffect(() => {
    // Started on a day like 31 April: the owner must hear which day the wheels show instead.
    if (shown.day !== date.day) choose(shown);
  });

  return (
    <WheelGroup>
      <WheelColumn
        accessibilityLabel="Year"
        data={numbers(minYear, maxYear)}
        selectedValue={shown.year}
        onValueChange={(year) => choose({ year })}
        width={90}
      />
      <WheelColumn
        accessibilityLabel="Month"
        data={MONTHS}
        selectedValue={shown.month}
        onValueChange={(month) => choose({ month })}
        width={130}
      />
      <WheelColumn
        accessibilityLabel="Day"
        data={numbers(1, daysInMonth(shown.year, shown.month))}
        selectedValue={shown.day}
        onValueChange={(day) => choose({ day })}
        width={60}
      />
    </WheelGroup>
  );
}
