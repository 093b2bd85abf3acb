/*
 * Drives the song player engine with a fake sound module and a fake clock. A test calls the
 * engine, moves the clock and sends status reports by hand, as the fake never reports on its own.
 * What the engine asked of the sound is read from calls, volume and released; what it tells the
 * screens, from state(). The times follow from the engine's constants: fade in 1000 ms, fade out
 * 400 ms, steps of 50 ms, load limit 10 s.
 */
import type { SoundPlayerOptions, SoundStatus } from '../device/audioTypes';
import { createSongPlayerEngine, SONG_PLAYER_IDLE } from './songPlayerEngine';

/** A player that does what it is told and reports when the test says so. */
function fakeSounds() {
  const made: { report: (status: Partial<SoundStatus>) => void; calls: string[]; volume: number; released: boolean }[] =
    [];
  const module = {
    createPlayer({ onStatus }: SoundPlayerOptions) {
      const own = {
        calls: [] as string[],
        volume: 1,
        released: false,
        // The defaults describe a loaded sound at rest, so report({ loaded: false }) alone already
        // means waiting: neither loaded, playing nor finished.
        report: (status: Partial<SoundStatus>) =>
          onStatus({
            playing: false,
            loaded: true,
            finished: false,
            failed: false,
            positionMs: 0,
            durationMs: 60_000,
            ...status,
          }),
      };
      made.push(own);
      return {
        load: (address: string) => void own.calls.push(`load ${address}`),
        play: () => void own.calls.push('play'),
        pause: () => void own.calls.push('pause'),
        // Async because the engine calls catch on the result.
        seekTo: async (positionMs: number) => void own.calls.push(`seek ${positionMs}`),
        setVolume(volume: number) {
          own.volume = volume;
        },
        release() {
          own.released = true;
        },
      };
    },
  };
  return { made, module };
}

const song = (id: number) => ({ id, url: `https://songs/${id}`, durationMs: 60_000 });

function start() {
  const { made, module } = fakeSounds();
  const engine = createSongPlayerEngine(() => module);
  return { engine, made, state: engine.state.getState };
}

// Jest's fake clock moves Date.now along with the timers, and the engine needs both: it ignores
// loaded reports until 250 ms after a song was begun.
beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('a song fades in, pauses without flickering back, and goes on from where it stood', () => {
  const { engine, made, state } = start();
  engine.play(song(1));
  expect(state()).toEqual({ ...SONG_PLAYER_IDLE, songId: 1, loading: true, durationMs: 60_000 });
  jest.advanceTimersByTime(500);
  const [sound] = made;
  sound?.report({ playing: true, positionMs: 400 });
  expect(state()).toMatchObject({ playing: true, loading: false, positionMs: 400 });
  // 10 of the 20 steps of the fade in are done.
  expect(sound?.volume).toBeCloseTo(0.5);
  jest.advanceTimersByTime(500);
  expect(sound?.volume).toBe(1);

  engine.pause();
  jest.advanceTimersByTime(250);
  // The fade out is at step 5 of 8 and the sound still plays, yet the state must not jump back to
  // playing.
  sound?.report({ playing: true, positionMs: 1250 });
  expect(state()).toMatchObject({ songId: 1, playing: false });
  jest.advanceTimersByTime(150);
  expect(sound?.calls).toEqual(['load https://songs/1', 'play', 'pause']);
  engine.play(song(1));
  // Same id and address, so there is no second load, and no seek since the song hadn't finished.
  expect(sound?.calls.slice(3)).toEqual(['play']);
  // Paused and played again at once: the pause that was fading out must not follow.
  engine.pause();
  engine.play(song(1));
  jest.advanceTimersByTime(2000);
  expect(sound?.calls.slice(4)).toEqual(['play']);
});

test('a song that played to its end begins anew', () => {
  const { engine, made, state } = start();
  engine.play(song(1));
  jest.advanceTimersByTime(1000);
  made[0]?.report({ playing: true });
  made[0]?.report({ finished: true, positionMs: 60_000 });
  expect(state()).toMatchObject({ playing: false, positionMs: 0, finishedSongId: 1 });
  engine.play(song(1));
  expect(made[0]?.calls.slice(2)).toEqual(['seek 0', 'play']);
  expect(state().finishedSongId).toBeNull();
});

test('late reports about the last song change nothing for the next', () => {
  const { engine, made, state } = start();
  engine.play(song(1));
  jest.advanceTimersByTime(3000);
  engine.play(song(2));
  // Both songs share one player, so only the time tells their reports apart: these come within 250
  // ms of the second play and are dropped before they can clear the load limit.
  made[0]?.report({ playing: true });
  made[0]?.report({ finished: true });
  expect(state()).toMatchObject({ songId: 2, loading: true, playing: false, finishedSongId: null });
  // Nor do they keep a song alive that never loads.
  jest.advanceTimersByTime(10_000);
  expect(state()).toEqual(SONG_PLAYER_IDLE);
  expect(made[0]?.released).toBe(true);
});

test('a song that loses its connection in the middle is waited for, but not for ever', () => {
  const { engine, made, state } = start();
  engine.play(song(1));
  jest.advanceTimersByTime(1000);
  made[0]?.report({ playing: true });
  made[0]?.report({ loaded: false });
  jest.advanceTimersByTime(9000);
  expect(state()).toMatchObject({ songId: 1, loading: true });
  made[0]?.report({ playing: true });
  // Now 18 s after the connection was lost: had the playing report not cleared the limit, it would
  // have struck after 10.
  jest.advanceTimersByTime(9000);
  expect(state()).toMatchObject({ songId: 1, playing: true });
  made[0]?.report({ loaded: false });
  jest.advanceTimersByTime(10_000);
  expect(state()).toEqual(SONG_PLAYER_IDLE);
});

test('a stopped player fades out and is released, also when the next song cuts its fade', () => {
  const { engine, made, state } = start();
  engine.play(song(1));
  jest.advanceTimersByTime(500);
  engine.stop(2);
  expect(state().songId).toBe(1);
  engine.stop(1);
  expect(state()).toEqual(SONG_PLAYER_IDLE);
  jest.advanceTimersByTime(200);
  // Four of eight steps down from 0.5, the volume the unfinished fade in had reached.
  expect(made[0]).toMatchObject({ released: false, volume: expect.closeTo(0.25) });
  engine.play(song(2));
  // The stopped player is no longer the current one, so song 2 gets its own, and starting that
  // one's fade releases the old.
  expect(made.map(({ released }) => released)).toEqual([true, false]);
  engine.stop();
  jest.advanceTimersByTime(400);
  expect(made.map(({ released }) => released)).toEqual([true, true]);
});

test('leaving the front ends everything at once', () => {
  const { engine, made, state } = start();
  engine.play(song(1));
  engine.stop();
  engine.play(song(2));
  engine.silence();
  // Checked before the clock moves, because silence waits for no fade.
  expect(made.every(({ released }) => released)).toBe(true);
  jest.advanceTimersByTime(20_000);
  expect(state()).toEqual(SONG_PLAYER_IDLE);
});

test('a phone without sound, or with one that fails, shows no song as playing', () => {
  const silent = createSongPlayerEngine(() => null);
  silent.play(song(1));
  expect(silent.state.getState()).toEqual(SONG_PLAYER_IDLE);
  const { module } = fakeSounds();
  const broken = createSongPlayerEngine(() => ({
    createPlayer: (options) => ({
      ...module.createPlayer(options),
      // Standing after the spread, this load replaces the fake's. It throws before the state names
      // the song, and play answers by silencing the engine.
      load() {
        throw new Error('no decoder');
      },
    }),
  }));
  broken.play(song(1));
  expect(broken.state.getState()).toEqual(SONG_PLAYER_IDLE);
});
