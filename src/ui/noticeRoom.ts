import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { holdTaps } from './tapGuard';

/** How much of the top of the screen lies under a notice. */
export const noticeRoom = createStore<number>(() => 0);

// The screen moves down for it, and up again.
noticeRoom.subscribe(holdTaps);

/** Every header begins below the notice: who is written to and the way back stay in sight. */
export const useNoticeRoom = (): number => useStore(noticeRoom);
