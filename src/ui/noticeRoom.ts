import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** How much of the top of the screen lies under a notice. */
export const noticeRoom = createStore<number>(() => 0);

/** Every header begins below the notice: who is written to and the way back stay in sight. */
export const useNoticeRoom = (): number => useStore(noticeRoom);
