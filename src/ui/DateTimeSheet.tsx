import { useState } from 'react';
import { BottomSheet } from './BottomSheet';
import { Button } from './Button';
import { localDaysBetween } from './timeFormats';
import { WheelColumn, type WheelItem } from './WheelColumn';
import { WheelGroup } from './WheelGroup';

interface DateTimeSheetProps {
  title: string;
  /** A day from today on, or a time of day. */
  mode: 'date' | 'time';
  value: Date;
  /** How many days can be chosen. */
  days: number;
  onPick: (picked: Date) => void;
  onClose: () => void;
}

const MINUTE_STEP = 5;

/** Sat, Mar 14, in the phone's own way of writing it. */
const dayFormat = () => new Intl.DateTimeFormat(undefined, { weekday: 'short', day: 'numeric', month: 'short' });

export const formatDay = (time: Date): string => dayFormat().format(time);

/** One format for all rows: on a slow phone, to make one for each would hold the sheet back. */
function dayItems(count: number): WheelItem[] {
  const today = new Date();
  const format = dayFormat();
  return Array.from({ length: count }, (_, value) => ({
    value,
    label: format.format(new Date(today.getFullYear(), today.getMonth(), today.getDate() + value)),
  }));
}

/** The hours as the phone writes them: 14, or 2 PM. */
function hourItems(): WheelItem[] {
  const format = new Intl.DateTimeFormat(undefined, { hour: 'numeric' });
  return Array.from({ length: 24 }, (_, value) => ({ value, label: format.format(new Date(2026, 0, 1, value)) }));
}

const MINUTES: readonly WheelItem[] = Array.from({ length: 60 / MINUTE_STEP }, (_, index) => ({
  value: index * MINUTE_STEP,
  label: String(index * MINUTE_STEP).padStart(2, '0'),
}));

/** Asks for a day or a time. Closed in any other way than by its button, it has changed nothing. */
export function DateTimeSheet({ title, mode, value, days, onPick, onClose }: DateTimeSheetProps) {
  const [picked, setPicked] = useState(value);
  const [rows] = useState(() => (mode === 'date' ? dayItems(days) : hourItems()));
  const change = (set: (time: Date) => void) => {
    const next = new Date(picked);
    set(next);
    setPicked(next);
  };
  const today = new Date();
  return (
    <BottomSheet visible title={title} onClose={onClose}>
      <WheelGroup>
        {mode === 'date' ? (
          <WheelColumn
            accessibilityLabel="Day"
            data={rows}
            selectedValue={Math.max(0, localDaysBetween(today, picked))}
            onValueChange={(day) =>
              change((time) => time.setFullYear(today.getFullYear(), today.getMonth(), today.getDate() + day))
            }
            width={220}
          />
        ) : (
          <>
            <WheelColumn
              accessibilityLabel="Hour"
              data={rows}
              selectedValue={picked.getHours()}
              onValueChange={(hour) => change((time) => time.setHours(hour))}
              width={110}
            />
            <WheelColumn
              accessibilityLabel="Minute"
              data={MINUTES}
              selectedValue={picked.getMinutes()}
              onValueChange={(minute) => change((time) => time.setMinutes(minute))}
              width={80}
            />
          </>
        )}
      </WheelGroup>
      <Button label="Done" onPress={() => onPick(picked)} />
    </BottomSheet>
  );
}
