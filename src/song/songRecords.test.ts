import { barLevels, layOutPicker, startAt, steppedStart, windowPosition } from './partPickerMath';
import { formatSongClock, songMimeType, toProfileCardSong } from './songRecords';

test.each([
  ['Audio/MPEG; codecs=mp3', null, 'audio/mpeg'],
  ['application/octet-stream', 'Tune.MP3', 'audio/mpeg'],
  [null, 'voice.opus', 'audio/opus'],
  ['video/mp4', 'clip.mp4', null],
  [null, 'constructor', null],
  [null, null, null],
])('the type %s of the file %s is sent as %s', (type, name, sent) => {
  expect(songMimeType(type, name)).toBe(sent);
});

test.each([
  [0, '0:00'],
  [59_499, '0:59'],
  [59_500, '1:00'],
  [600_000, '10:00'],
  [-5000, '0:00'],
])('%d ms are %s on the clock', (ms, clock) => {
  expect(formatSongClock(ms)).toBe(clock);
});

test('only a song that can be fetched safely is offered', () => {
  expect(toProfileCardSong({ id: 3, url: 'https://a/3', duration_ms: 0 })).toEqual({
    id: 3,
    url: 'https://a/3',
    durationMs: 60_000,
  });
  for (const record of [null, 'song', { id: 3, url: 'http://a/3' }, { id: 3 }, { url: 'https://a/3' }]) {
    expect(toProfileCardSong(record)).toBeNull();
  }
});

test('the window stands for a minute of the song, and its ends are reached exactly', () => {
  const layout = layOutPicker(300, { durationMs: 185_600, clipMs: 60_000 });
  expect(layout).toMatchObject({ bars: 67, canvasWidth: 299.5, isWhole: false });
  expect(startAt(layout.furthest, layout)).toBe(125_600);
  expect(startAt(layout.furthest / 2, layout) % 1000).toBe(0);
  expect(startAt(windowPosition(41_000, layout), layout)).toBe(41_000);
  expect(steppedStart(125_000, 1, layout)).toBe(125_600);
  expect(layOutPicker(300, { durationMs: 1_200_000, clipMs: 60_000 }).windowWidth).toBe(28);
  expect(layOutPicker(300, { durationMs: 45_000, clipMs: 45_000 })).toMatchObject({ isWhole: true, furthest: 0 });
});

test('each bar speaks for its slice of the song', () => {
  expect(barLevels([0, 100, 50, 50], 2)).toEqual([50, 50]);
  expect(barLevels([10, 90], 4)).toEqual([10, 10, 90, 90]);
  expect(barLevels([], 2)).toEqual([30, 30]);
});
