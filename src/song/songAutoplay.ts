import { createStore } from 'zustand/vanilla';
import { keyValueStore } from '../device/keyValueStore';

const KEY = 'livoza_profile_song_autoplay_v2';

/** Whether the songs of profiles start by themselves. */
export const songAutoplay = createStore<{ on: boolean; known: boolean }>(() => ({ on: false, known: false }));

let reading = false;

/** The first screen with a song asks; the start of the app doesn't wait for it. */
export async function readSongAutoplay(): Promise<void> {
  if (reading) return;
  reading = true;
  const stored = await keyValueStore.getItem(KEY).catch(() => null);
  // What the member has chosen meanwhile stays.
  if (!songAutoplay.getState().known) songAutoplay.setState({ on: stored === 'on', known: true });
}

export function setSongAutoplay(on: boolean): void {
  songAutoplay.setState({ on, known: true });
  keyValueStore.setItem(KEY, on ? 'on' : 'off').catch(() => {});
}
