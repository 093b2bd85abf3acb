import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { type MySongState, mySongStore, refreshMySong } from './mySong';

/** The own song, asked for when the screen opens. */
export function useMySongState(): MySongState {
  useEffect(() => void refreshMySong(), []);
  return useStore(mySongStore);
}

/** The own song, asked for whenever the screen comes to the front. */
export function useMySong(): MySongState {
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) void refreshMySong();
  }, [isFocused]);
  return useStore(mySongStore);
}
