/** Songs that code plays: a thumb piano over a slow bass, a different tune for each number. */

// Taken once: inside a test each look at a global is slow, and a song has millions of them.
const { abs, exp, max, min, round, sin } = Math;

const RATE = 11_025;
const HEADER_BYTES = 44;
const BEAT_S = 0.26;

/** Five notes that sound well in any order. */
const SCALE = [0, 2, 4, 7, 9];
const PATTERNS = [
  [0, 2, 4, 1, 3, 2],
  [4, 2, 3, 1, 2, 0],
  [0, 3, 1, 4, 2, 4],
  [2, 4, 0, 3, 4, 1],
];

const frequencyOf = (semitones: number): number => 220 * 2 ** (semitones / 12);

/** One struck key: its tone dies away, its click at once. */
function strike(
  samples: Float32Array,
  { at, semitones, loudness }: Record<'at' | 'semitones' | 'loudness', number>,
): void {
  const step = (2 * Math.PI * frequencyOf(semitones)) / RATE;
  const first = Math.floor(at * RATE);
  const length = Math.min(RATE, samples.length - first);
  for (let index = 0; index < length; index += 1) {
    const time = index / RATE;
    const tone = sin(step * index) * exp(-4.5 * time) + 0.25 * sin(5.4 * step * index) * exp(-22 * time);
    samples[first + index] = (samples[first + index] ?? 0) + loudness * tone;
  }
}

/** Quiet verses and louder choruses, so that its waveform has something to tell. */
function playTune(tune: number, seconds: number): Float32Array {
  const samples = new Float32Array(Math.floor(seconds * RATE));
  const key = (tune * 5) % 12;
  const pattern = PATTERNS[tune % PATTERNS.length] ?? [];
  for (let beat = 0; beat * BEAT_S < seconds; beat += 1) {
    const bar = Math.floor(beat / pattern.length);
    const swell = 0.16 + 0.14 * Math.sin((beat * BEAT_S * Math.PI) / 40 + tune) ** 2;
    const note = SCALE[((pattern[beat % pattern.length] ?? 0) + bar) % SCALE.length] ?? 0;
    strike(samples, { at: beat * BEAT_S, semitones: key + 12 + note, loudness: swell });
    if (beat % 3 === 0)
      strike(samples, { at: beat * BEAT_S, semitones: key + (bar % 2 === 0 ? 0 : -5), loudness: swell });
  }
  return samples;
}

/** A WAV file with 16 bits a sample. */
export function makeSong(tune: number, seconds: number): Buffer {
  const samples = playTune(tune, seconds);
  const file = Buffer.alloc(HEADER_BYTES + samples.length * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples.length * 2, 40);
  samples.forEach((sample, index) => {
    file.writeInt16LE(round(max(-1, min(1, sample)) * 32_767), HEADER_BYTES + index * 2);
  });
  return file;
}

export interface SongFacts {
  durationMs: number;
  /** Loudness from start to end, from 0 to 100. */
  waveform: number[];
}

const BARS = 240;

/** Null for a file that is no WAV: the service then only guesses. */
function readWave(file: Buffer): SongFacts | null {
  if (file.toString('latin1', 0, 4) !== 'RIFF' || file.length <= HEADER_BYTES) return null;
  const count = Math.floor((file.length - HEADER_BYTES) / 2);
  const slice = Math.max(1, Math.floor(count / BARS));
  const peaks = Array.from({ length: Math.min(BARS, count) }, (_, bar) => {
    let sum = 0;
    for (let index = bar * slice; index < (bar + 1) * slice && index < count; index += 8) {
      sum += abs(file.readInt16LE(HEADER_BYTES + index * 2));
    }
    return sum;
  });
  const loudest = Math.max(1, ...peaks);
  return {
    durationMs: Math.round((count / file.readUInt32LE(24)) * 1000),
    waveform: peaks.map((peak) => Math.round((peak / loudest) * 100)),
  };
}

/** At 128 kilobits a second, as most songs come. */
const guess = (file: Buffer): SongFacts => ({
  durationMs: Math.round(file.length / 16),
  waveform: Array.from({ length: BARS }, (_, bar) => 35 + ((file[(bar * 997) % file.length] ?? 0) % 60)),
});

export const readSong = (file: Buffer): SongFacts => readWave(file) ?? guess(file);
