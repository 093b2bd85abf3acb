import { createStore, type StoreApi } from 'zustand/vanilla';
import { loadAudioModule } from '../device/audio';
import type { SoundPlayer, SoundStatus } from '../device/audioTypes';

const STATUS_EVERY_MS = 200;
/** How long a song may take to begin: on a lost connection the player would wait for ever. */
const LOAD_LIMIT_MS = 10_000;
/** The chosen part ends a little later than the clock says. */
const END_GRACE_MS = 300;

interface PreviewState {
  playing: boolean;
  /** Null while nothing sounds. */
  positionMs: number | null;
}

const SILENT: PreviewState = { playing: false, positionMs: null };

export interface SongPreview {
  state: StoreApi<PreviewState>;
  play(part: { address: string; startMs: number; lengthMs: number }): Promise<void>;
  stop(): void;
  release(): void;
}

/** Plays the chosen part of a song while the member chooses it, with a player of its own. */
export function createSongPreview(): SongPreview {
  const state = createStore<PreviewState>(() => SILENT);
  let player: SoundPlayer | null = null;
  let loadedAddress: string | null = null;
  let endTimer: ReturnType<typeof setTimeout> | undefined;
  let loadTimer: ReturnType<typeof setTimeout> | undefined;

  const onStatus = ({ playing, finished, failed, positionMs }: SoundStatus) => {
    if (!state.getState().playing) return;
    if (failed) giveUp();
    else if (finished) stop();
    else state.setState({ positionMs: playing ? positionMs : null });
    if (playing) clearTimeout(loadTimer);
  };

  /** The next try loads it anew. */
  function giveUp(): void {
    loadedAddress = null;
    stop();
  }

  function stop(): void {
    clearTimeout(endTimer);
    clearTimeout(loadTimer);
    state.setState(SILENT, true);
    try {
      player?.pause();
    } catch {
      // It is released with the sheet.
    }
  }

  async function play({ address, startMs, lengthMs }: Parameters<SongPreview['play']>[0]): Promise<void> {
    try {
      player ??= loadAudioModule()?.createPlayer({ updateEveryMs: STATUS_EVERY_MS, onStatus }) ?? null;
      if (!player) return;
      const own = player;
      state.setState({ playing: true, positionMs: startMs });
      clearTimeout(loadTimer);
      loadTimer = setTimeout(giveUp, LOAD_LIMIT_MS);
      if (loadedAddress !== address) own.load(address);
      loadedAddress = address;
      own.setVolume(1);
      await own.seekTo(startMs).catch(() => {});
      // The member may have stopped it, or closed the sheet, during the search.
      if (player !== own || !state.getState().playing) return;
      own.play();
      clearTimeout(endTimer);
      endTimer = setTimeout(stop, lengthMs + END_GRACE_MS);
    } catch {
      stop();
    }
  }

  return {
    state,
    play,
    stop,
    release() {
      stop();
      try {
        player?.release();
      } catch {
        // Nothing is left of it to hear.
      }
      player = null;
      loadedAddress = null;
    },
  };
}
