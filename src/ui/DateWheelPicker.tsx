import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { WHEEL_HEIGHT, WheelColumn, type WheelItem } from './WheelColumn';
import { type DateValue, daysInMonth, WHEEL_ROW_HEIGHT, withExistingDay } from './wheelRules';

const OLDEST_AGE = 100;
const YOUNGEST_AGE = 18;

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

const numbers = (first: number, last: number): WheelItem[] =>
  Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => ({
    label: String(first + index),
    value: first + index,
  }));

export interface DateWheelPickerProps {
  /** Where the wheels start; a later change doesn't move them. */
  value?: Partial<DateValue> | null;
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

  const choose = (change: Partial<DateValue>) => {
    const next = withExistingDay({ ...shown, ...change });
    setDate(next);
    onValueChange(next.year, next.month, next.day);
  };

  useEffect(() => {
    // Started on a day like 31 April: the owner must hear which day the wheels show instead.
    if (shown.day !== date.day) choose(shown);
  });

  return (
    <View style={styles.wheels}>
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
      <View style={styles.band} />
    </View>
  );
}

const styles = StyleSheet.create({
  wheels: { flexDirection: 'row', justifyContent: 'center', height: WHEEL_HEIGHT },
  band: {
    position: 'absolute',
    top: WHEEL_ROW_HEIGHT * 2,
    left: 0,
    right: 0,
    height: WHEEL_ROW_HEIGHT,
    borderTopWidth: 2,
    borderBottomWidth: 2,
    borderColor: '#9A579A',
    borderRadius: 8,
    backgroundColor: 'rgba(154,87,154,0.06)',
    pointerEvents: 'none',
  },
});
