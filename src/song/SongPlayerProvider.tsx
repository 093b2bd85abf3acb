import { createContext, type ReactNode, use, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { getAppState, subscribeToAppState } from '../device/appState';
import { loadAudioModule } from '../device/audio';
import { readSongAutoplay, setSongAutoplay, songAutoplay } from './songAutoplay';
import { createSongPlayerEngine, type SongPlayerEngine } from './songPlayerEngine';

export const SongPlayerContext = createContext<SongPlayerEngine | null>(null);

interface SongPlayerProviderProps {
  /** The app is locked: nobody may hear whose profile lies under the lock. */
  locked: boolean;
  children: ReactNode;
}

/** One player for all songs of the app. It falls silent the moment the app isn't in front any more. */
export function SongPlayerProvider({ locked, children }: SongPlayerProviderProps) {
  const [player] = useState(() => createSongPlayerEngine(loadAudioModule));
  useEffect(() => {
    const unsubscribe = subscribeToAppState(() => {
      if (getAppState() !== 'active') player.silence();
    });
    return () => {
      unsubscribe();
      player.silence();
    };
  }, [player]);
  return <SongPlayerContext value={locked ? null : player}>{children}</SongPlayerContext>;
}

/** Null outside the provider, and under the lock. */
export const useSongPlayer = (): SongPlayerEngine | null => use(SongPlayerContext);

/** The setting "Play profile songs". */
export function useSongAutoplaySetting(): [on: boolean, set: (on: boolean) => void] {
  useEffect(() => void readSongAutoplay(), []);
  return [useStore(songAutoplay, ({ on }) => on), setSongAutoplay];
}
