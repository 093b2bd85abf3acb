import { createStore, type StoreApi } from 'zustand/vanilla';
import type { AudioModule, SoundPlayer, SoundStatus } from '../device/audioTypes';
import type { ProfileCardSong } from './songRecords';

const STATUS_EVERY_MS = 250;
const LOAD_LIMIT_MS = 10_000;
const FADE_IN_MS = 1000;
const FADE_OUT_MS = 400;
const FADE_STEP_MS = 50;

/** What the one player of the app does, for every screen that shows a song. */
export interface SongPlayerState {
  songId: ProfileCardSong['id'] | null;
  playing: boolean;
  /** The song isn't there yet, or the player waits for more of it. */
  loading: boolean;
  positionMs: number;
  durationMs: number;
  /** The song that played to its end. */
  finishedSongId: ProfileCardSong['id'] | null;
}

export const SONG_PLAYER_IDLE: SongPlayerState = {
  songId: null,
  playing: false,
  loading: false,
  positionMs: 0,
  durationMs: 0,
  finishedSongId: null,
};

export interface SongPlayerEngine {
  state: StoreApi<SongPlayerState>;
  play(song: ProfileCardSong): void;
  pause(): void;
  /** Fades the song out; one that is named, only if it is the current one. */
  stop(songId?: ProfileCardSong['id']): void;
  /** Ends the song at once, as when the app leaves the front. */
  silence(): void;
}

interface HeldPlayer {
  sound: SoundPlayer;
  volume: number;
}

interface Fade {
  player: HeldPlayer;
  timer: ReturnType<typeof setInterval>;
}

const quietly = (work: () => unknown): void => {
  try {
    work();
  } catch {
    // A sound that can't be changed any more ends by itself.
  }
};

export function createSongPlayerEngine(loadAudio: () => AudioModule | null): SongPlayerEngine {
  const state = createStore<SongPlayerState>(() => SONG_PLAYER_IDLE);
  let current: HeldPlayer | null = null;
  let song: ProfileCardSong | null = null;
  /** What the member asked for; the player follows with a delay. */
  let isWanted = false;
  /** The time before which a report may still be about the song before this one. */
  let reportsCountFrom = 0;
  let fade: Fade | null = null;
  let loadTimer: ReturnType<typeof setTimeout> | undefined;

  const release = ({ sound }: HeldPlayer) => quietly(() => sound.release());

  /** A player that was let go ends with its fade, unless it fades on; else it would play on unseen. */
  function endFade(fadesOn?: HeldPlayer): void {
    if (!fade) return;
    const { player, timer } = fade;
    clearInterval(timer);
    fade = null;
    if (player !== current && player !== fadesOn) release(player);
  }

  function fadeTo(target: number, lengthMs: number, player: HeldPlayer, atEnd?: () => void): void {
    endFade(player);
    const from = player.volume;
    const steps = Math.max(1, Math.round(lengthMs / FADE_STEP_MS));
    let step = 0;
    const timer = setInterval(() => {
      step += 1;
      player.volume = from + ((target - from) * step) / steps;
      quietly(() => player.sound.setVolume(player.volume));
      if (step < steps) return;
      endFade();
      atEnd?.();
    }, FADE_STEP_MS);
    fade = { player, timer };
  }

  /** Ends too long a wait, be it in the middle of a song: on a lost connection the player would wait for ever. */
  function limitWait(isWaiting: boolean): void {
    if (isWaiting) {
      loadTimer ??= setTimeout(silence, LOAD_LIMIT_MS);
      return;
    }
    clearTimeout(loadTimer);
    loadTimer = undefined;
  }

  /** Gives the player that no longer belongs to the state. */
  function letGo(): HeldPlayer | null {
    const player = current;
    current = null;
    song = null;
    isWanted = false;
    limitWait(false);
    state.setState(SONG_PLAYER_IDLE, true);
    return player;
  }

  function silence(): void {
    const player = letGo();
    endFade();
    if (player) release(player);
  }

  function takeStatus(status: SoundStatus): void {
    if (!song || state.getState().songId !== song.id) return;
    if (Date.now() < reportsCountFrom && (status.loaded || status.finished)) return;
    const loading = !status.loaded && !status.playing && !status.finished;
    limitWait(loading);
    if (status.finished) {
      isWanted = false;
      state.setState({ playing: false, loading: false, positionMs: 0, finishedSongId: song.id });
      return;
    }
    state.setState({
      // While a pause fades out, the sound still plays.
      playing: status.playing && isWanted,
      loading,
      positionMs: status.positionMs,
      durationMs: status.durationMs || song.durationMs,
    });
  }

  function getPlayer(): HeldPlayer | null {
    if (current) return current;
    let sound: SoundPlayer | undefined;
    try {
      sound = loadAudio()?.createPlayer({
        updateEveryMs: STATUS_EVERY_MS,
        onStatus(status) {
          if (current && current.sound === sound) takeStatus(status);
        },
      });
    } catch {
      // As on a phone without sound.
    }
    current = sound ? { sound, volume: 0 } : null;
    return current;
  }

  function begin(player: HeldPlayer, next: ProfileCardSong): void {
    song = next;
    reportsCountFrom = Date.now() + STATUS_EVERY_MS;
    player.sound.load(next.url);
    state.setState({ ...SONG_PLAYER_IDLE, songId: next.id, loading: true, durationMs: next.durationMs }, true);
    limitWait(false);
    limitWait(true);
  }

  function play(next: ProfileCardSong): void {
    const player = getPlayer();
    if (!player) return;
    try {
      if (song?.id === next.id && song.url === next.url) {
        if (state.getState().finishedSongId === next.id) player.sound.seekTo(0).catch(() => {});
        state.setState({ songId: next.id, finishedSongId: null });
      } else {
        begin(player, next);
      }
      isWanted = true;
      player.volume = 0;
      player.sound.setVolume(0);
      player.sound.play();
      fadeTo(1, FADE_IN_MS, player);
    } catch {
      silence();
    }
  }

  function pause(): void {
    if (!current) return;
    const player = current;
    isWanted = false;
    state.setState({ playing: false });
    fadeTo(0, FADE_OUT_MS, player, () => quietly(() => player.sound.pause()));
  }

  function stop(songId?: ProfileCardSong['id']): void {
    if (songId !== undefined && songId !== song?.id) return;
    const player = letGo();
    if (player) fadeTo(0, FADE_OUT_MS, player);
  }

  return { state, play, pause, stop, silence };
}
