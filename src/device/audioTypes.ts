export interface SoundStatus {
  /** Sound comes out; false while the player waits for data. */
  playing: boolean;
  /** The sound can be played from where it stands. */
  loaded: boolean;
  /** The sound has just played to its end. */
  finished: boolean;
  /** The sound can't be played. */
  failed: boolean;
  positionMs: number;
  /** 0 while unknown. */
  durationMs: number;
}

export interface SoundPlayerOptions {
  updateEveryMs: number;
  onStatus: (status: SoundStatus) => void;
}

/** Plays one sound after another. Its calls may throw. */
export interface SoundPlayer {
  /** A file's or a service's address. What played before stops. */
  load(address: string): void;
  play(): void;
  pause(): void;
  seekTo(positionMs: number): Promise<void>;
  /** From 0 to 1. */
  setVolume(volume: number): void;
  /** Ends the player: it reports nothing more and can't be used again. */
  release(): void;
}

export interface AudioModule {
  createPlayer(options: SoundPlayerOptions): SoundPlayer;
}
