import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { createStore } from 'zustand/vanilla';
import { getAppState, subscribeToAppState } from '../device/appState';
import { songPlaybackAvailable } from '../device/audio';
import { useSongAutoplaySetting, useSongPlayer } from './SongPlayerProvider';
import { SONG_PLAYER_IDLE } from './songPlayerEngine';
import type { ProfileCardSong } from './songRecords';

const AUTOPLAY_DELAY_MS = 800;

const nothingPlays = createStore(() => SONG_PLAYER_IDLE);

interface ProfileSong {
  /** There is a song, and the phone can play it. */
  available: boolean;
  playing: boolean;
  loading: boolean;
  toggle: () => void;
}

/**
 * Plays one profile's song. It starts by itself when the member wants that: once for each visit, while `active` says
 * that its screen is in front. Without `remember`, only a press starts it.
 */
export function useProfileSong(
  song: ProfileCardSong | null | undefined,
  active: boolean,
  { remember = true }: { remember?: boolean } = {},
): ProfileSong {
  const player = useSongPlayer();
  const [autoplay] = useSongAutoplaySetting();
  const { playing, loading } = useStore(
    player?.state ?? nothingPlays,
    useShallow((state) => {
      const isOwn = song != null && state.songId === song.id;
      return { playing: isOwn && state.playing, loading: isOwn && state.loading };
    }),
  );
  /** The song that has started on this visit, by itself or by hand. */
  const started = useRef<ProfileCardSong['id'] | null>(null);
  const available = songPlaybackAvailable && player !== null && song != null;
  const id = song?.id;
  const url = song?.url;
  const durationMs = song?.durationMs ?? 0;

  useEffect(() => {
    if (!available || !remember || id === undefined || url === undefined) return;
    if (!active) {
      started.current = null;
      player.stop(id);
      return;
    }
    if (!autoplay || started.current === id) return;
    const timer = setTimeout(() => {
      if (getAppState() !== 'active') return;
      started.current = id;
      player.play({ id, url, durationMs });
    }, AUTOPLAY_DELAY_MS);
    // The phone holds timers back while the app rests: this one would start the song when the member returns.
    const unfollow = subscribeToAppState(() => clearTimeout(timer));
    return () => {
      clearTimeout(timer);
      unfollow();
    };
  }, [available, player, remember, active, autoplay, id, url, durationMs]);

  useEffect(() => {
    if (player && id !== undefined) return () => player.stop(id);
  }, [player, id]);

  const toggle = () => {
    if (!player || !song) return;
    if (playing) player.pause();
    else if (loading) player.stop(song.id);
    else {
      started.current = song.id;
      player.play(song);
    }
  };
  return { available, playing, loading, toggle };
}
