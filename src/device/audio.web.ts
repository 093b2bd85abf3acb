import type { AudioModule, SoundPlayer, SoundPlayerOptions } from './audioTypes';
import { files } from './files';
import { phoneSounds } from './steering';

export const songPlaybackAvailable = typeof Audio !== 'undefined';

export const loadAudioModule = (): AudioModule | null => (songPlaybackAvailable ? { createPlayer } : null);

/** Reports as the phone's player does: at each change, and while it plays in the given rhythm. */
function createPlayer({ updateEveryMs, onStatus }: SoundPlayerOptions): SoundPlayer {
  const sound = new Audio();
  phoneSounds.add(sound);
  const report = (finished = false) =>
    onStatus({
      playing: !sound.paused && !sound.ended && sound.readyState > HTMLMediaElement.HAVE_CURRENT_DATA,
      loaded: sound.readyState > HTMLMediaElement.HAVE_CURRENT_DATA,
      finished,
      failed: sound.error !== null,
      positionMs: Math.round(sound.currentTime * 1000),
      durationMs: Number.isFinite(sound.duration) ? Math.round(sound.duration * 1000) : 0,
    });
  for (const change of ['canplay', 'playing', 'pause', 'waiting', 'seeked', 'error']) {
    sound.addEventListener(change, () => report());
  }
  sound.addEventListener('ended', () => report(true));
  const timer = setInterval(() => {
    if (!sound.paused) report();
  }, updateEveryMs);
  return {
    load(address) {
      sound.src = files.displayUri(address);
    },
    play() {
      // A browser refuses to start a sound before the first touch, and a new source ends the wait for the old one.
      sound.play().catch(() => report());
    },
    pause: () => sound.pause(),
    async seekTo(positionMs) {
      sound.currentTime = positionMs / 1000;
    },
    setVolume(volume) {
      sound.volume = volume;
    },
    release() {
      clearInterval(timer);
      phoneSounds.delete(sound);
      onStatus = () => {};
      sound.pause();
      sound.removeAttribute('src');
      sound.load();
    },
  };
}
