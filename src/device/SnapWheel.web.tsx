import {
  Children,
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type UIEvent,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import type { SnapWheelProps } from './snapWheelTypes';

const STEP_BY_KEY: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: 5, PageUp: -5 };
const SNAP = 'y mandatory';
const DRAG_STARTS_AT = 4;

/** The browser snaps and glides by itself; a mouse, which can't drag a page, gets its drag here. */
export function SnapWheel({
  ref,
  label,
  children,
  rowHeight,
  inset,
  selectedRow,
  offset,
  onChooseRow,
  onGrab,
  onSettle,
}: SnapWheelProps) {
  const wheel = useRef<HTMLDivElement>(null);
  const drag = useMouseDrag(onGrab, onSettle);
  const id = useId();
  const last = children.length - 1;

  useImperativeHandle(ref, () => ({
    scrollTo: (top, { animated }) => wheel.current?.scrollTo({ top, behavior: animated ? 'smooth' : 'instant' }),
  }));
  useLayoutEffect(() => {
    // Newer browsers answer with a promise, which React would take for the effect's end.
    void wheel.current?.scrollTo({ top: offset.get(), behavior: 'instant' });
  }, [offset]);

  const press = (event: KeyboardEvent) => {
    const step = STEP_BY_KEY[event.key];
    const row = event.key === 'Home' ? 0 : event.key === 'End' ? last : step && selectedRow + step;
    if (row === undefined) return;
    event.preventDefault();
    onChooseRow(Math.min(last, Math.max(0, row)));
  };

  const choosePointed = ({ clientY, currentTarget }: MouseEvent<HTMLDivElement>) => {
    const fromFirstRow = clientY - currentTarget.getBoundingClientRect().top + currentTarget.scrollTop - inset;
    // The rows can take the focus that the keys need.
    currentTarget.focus({ preventScroll: true });
    onChooseRow(Math.floor(fromFirstRow / rowHeight));
  };

  return (
    <div
      ref={wheel}
      role="listbox"
      aria-label={label}
      aria-activedescendant={`${id}${selectedRow}`}
      tabIndex={0}
      style={style}
      onKeyDown={press}
      onClick={choosePointed}
      onWheel={onGrab}
      onTouchStart={onGrab}
      onScroll={({ currentTarget }) => offset.set(currentTarget.scrollTop)}
      {...drag}
    >
      <div style={{ height: inset }} />
      {Children.map(children, (row, index) => (
        <div
          role="option"
          id={`${id}${index}`}
          aria-selected={index === selectedRow}
          style={{ ...rowStyle, height: rowHeight }}
          tabIndex={-1}
        >
          {row}
        </div>
      ))}
      <div style={{ height: inset }} />
    </div>
  );
}

interface MouseDrag {
  phase: 'pressed' | 'dragging' | 'dropped';
  y: number;
  top: number;
}

/** Held by the mouse, the wheel follows it pixel by pixel; let go, it settles like any other. */
function useMouseDrag(onGrab: () => void, onSettle: (offset: number) => void) {
  const drag = useRef<MouseDrag | null>(null);

  return {
    onPointerDown: ({ pointerType, clientY, currentTarget }: PointerEvent<HTMLDivElement>) => {
      drag.current = pointerType === 'mouse' ? { phase: 'pressed', y: clientY, top: currentTarget.scrollTop } : null;
    },
    onPointerMove: ({ clientY, pointerId, currentTarget }: PointerEvent<HTMLDivElement>) => {
      const held = drag.current;
      if (!held || held.phase === 'dropped') return;
      if (held.phase === 'pressed') {
        if (Math.abs(clientY - held.y) < DRAG_STARTS_AT) return;
        held.phase = 'dragging';
        currentTarget.setPointerCapture(pointerId);
        currentTarget.style.scrollSnapType = 'none';
        onGrab();
      }
      currentTarget.scrollTop = held.top + held.y - clientY;
    },
    onPointerUp: ({ currentTarget }: PointerEvent<HTMLDivElement>) => {
      if (drag.current?.phase !== 'dragging') {
        drag.current = null;
        return;
      }
      drag.current.phase = 'dropped';
      onSettle(currentTarget.scrollTop);
    },
    onClickCapture: (event: MouseEvent) => {
      // The browser takes the end of a drag for a click on whatever row lies there.
      if (drag.current?.phase === 'dropped') event.stopPropagation();
    },
    onScrollEnd: ({ currentTarget }: UIEvent<HTMLDivElement>) => {
      if (drag.current?.phase === 'dragging') return;
      currentTarget.style.scrollSnapType = SNAP;
      onSettle(currentTarget.scrollTop);
    },
  };
}

const rowStyle: CSSProperties = { display: 'flex', flexDirection: 'column', scrollSnapAlign: 'center' };

const style: CSSProperties = {
  height: '100%',
  overflowY: 'scroll',
  overscrollBehavior: 'contain',
  scrollSnapType: SNAP,
  scrollbarWidth: 'none',
  borderRadius: 8,
  outlineColor: '#9A579A',
  outlineOffset: -2,
  cursor: 'grab',
  userSelect: 'none',
};
