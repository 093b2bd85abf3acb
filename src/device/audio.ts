import { requireOptionalNativeModule } from 'expo';
import type { AudioModule, SoundPlayer, SoundPlayerOptions } from './audioTypes';

export const songPlaybackAvailable = requireOptionalNativeModule('ExpoAudio') !== null;

let loaded: AudioModule | null | undefined;

/** Null on a phone that can't play sounds. What failed to load once is not tried again. */
export function loadAudioModule(): AudioModule | null {
  if (loaded === undefined) loaded = songPlaybackAvailable ? load() : null;
  return loaded;
}

function load(): AudioModule | null {
  try {
    const audio = require('expo-audio') as typeof import('expo-audio');
    return { createPlayer: (options) => createPlayer(audio, options) };
  } catch {
    return null;
  }
}

let players = 0;

/**
 * A player that was told to play but never came to it keeps other apps silent, also after its end. Only switching all
 * sound of this app off hands the phone's sound back.
 */
function letOthersSound(audio: typeof import('expo-audio')): void {
  for (const isActive of [false, true]) audio.setIsAudioActiveAsync(isActive).catch(() => {});
}

/**
 * The module plays as we want it from the start: also on a muted phone, never in the background, and alone. Its
 * `setAudioModeAsync` would say the same, and put a phone call that is going on on the loudspeaker.
 */
function createPlayer(audio: typeof import('expo-audio'), options: SoundPlayerOptions): SoundPlayer {
  /** The module gives the phone's sound back when a player that sounded falls silent. */
  let waitsForSound = false;
  const player = audio.createAudioPlayer(null, { updateInterval: options.updateEveryMs });
  players += 1;
  const subscription = player.addListener('playbackStatusUpdate', (status) => {
    // The system calls a player that waits for data a playing one.
    const playing = status.playing && !status.isBuffering;
    if (playing) waitsForSound = false;
    options.onStatus({
      playing,
      loaded: status.isLoaded,
      finished: status.didJustFinish,
      failed: Boolean(status.error),
      positionMs: Math.round(status.currentTime * 1000),
      durationMs: Math.round(status.duration * 1000),
    });
  });
  return {
    load: (address) => player.replace(address),
    play() {
      waitsForSound = true;
      player.play();
    },
    pause: () => player.pause(),
    seekTo: (positionMs) => player.seekTo(positionMs / 1000),
    setVolume(volume) {
      player.volume = volume;
    },
    release() {
      subscription.remove();
      try {
        player.pause();
        player.remove();
      } finally {
        // Removal only takes it off the system's list: its decoder and buffers would stay until memory runs short.
        player.release();
        players -= 1;
        if (waitsForSound && players === 0) letOthersSound(audio);
      }
    },
  };
}
