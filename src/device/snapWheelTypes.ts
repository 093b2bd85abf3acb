import type { ReactNode, Ref } from 'react';
import type { SharedValue } from 'react-native-reanimated';

export interface SnapWheelHandle {
  scrollTo(offset: number, options: { animated: boolean }): void;
}

export interface SnapWheelProps {
  ref?: Ref<SnapWheelHandle>;
  /** What a screen reader calls the wheel and its choice. */
  label: string;
  valueText: string;
  /** One a row. */
  children: ReactNode[];
  rowHeight: number;
  /** Empty space before the first row and behind the last, so that each can stand in the middle. */
  inset: number;
  selectedRow: number;
  /** Follows the scrolling without a detour through React; its first value is where the wheel starts. */
  offset: SharedValue<number>;
  onChooseRow: (row: number) => void;
  /** The member takes hold of the wheel. */
  onGrab: () => void;
  /** Called when the wheel has come to rest. */
  onSettle: (offset: number) => void;
}
