import {
  flag,
  listOrEmpty,
  number,
  or,
  type Read,
  recordOf,
  text,
  textOrNull,
  textOrNumber,
} from '../services/requests/replyShapes';

/** The length of the part of a song that plays on a profile. */
export const SONG_CLIP_MS = 60_000;
export const SONG_MAX_UPLOAD_BYTES = 20 * 1024 * 1024;

export const SONG_FILE_TYPES = [
  'audio/mpeg',
  'audio/mp3',
  'audio/mp4',
  'audio/x-m4a',
  'audio/m4a',
  'audio/aac',
  'audio/x-aac',
  'audio/wav',
  'audio/x-wav',
  'audio/wave',
  'audio/ogg',
  'application/ogg',
  'audio/opus',
] as const;

const TYPES_BY_ENDING = new Map([
  ['mp3', 'audio/mpeg'],
  ['m4a', 'audio/mp4'],
  ['aac', 'audio/aac'],
  ['wav', 'audio/wav'],
  ['ogg', 'audio/ogg'],
  ['oga', 'audio/ogg'],
  ['opus', 'audio/opus'],
]);

const milliseconds = or(number, 0);

/** One of the member's own songs, live or on its way there. */
const profileSong = recordOf({
  id: textOrNumber,
  /** Empty while the clip can't be played. */
  url: or(text, ''),
  title: or(text, ''),
  artist: or(text, ''),
  /** The place in the uploaded file where the chosen minute begins. */
  start_ms: milliseconds,
  duration_ms: milliseconds,
  status: or(text, ''),
  review_message: or(text, ''),
  /** Lets the member pick another minute of the same file. */
  upload_id: or(textOrNumber, null),
});

export type ProfileSong = Read<typeof profileSong>;

/** What the service knows of the member's song. */
export const mySong = recordOf({
  can_add: or(flag, false),
  blocked_message: or(text, ''),
  song: or(profileSong, null),
  pending_song: or(profileSong, null),
});

export type MySong = Read<typeof mySong>;

/** One uploaded file. */
export const songUpload = recordOf({
  upload_id: textOrNumber,
  /** "analysing" while the service reads the file, "ready" when a minute can be picked; anything else is a failure. */
  status: or(text, ''),
  error_message: or(text, ''),
  duration_ms: milliseconds,
  /** How loud the file is from start to end, from 0 to 100. */
  waveform: listOrEmpty(or(number, 0)),
  suggested_start_ms: milliseconds,
  preview_url: textOrNull,
});

export type SongUpload = Read<typeof songUpload>;

/** The song of a profile, as the player takes it. */
export interface ProfileCardSong {
  id: number | string;
  url: string;
  durationMs: number;
}

const playableSong = recordOf({ id: textOrNumber, url: text, duration_ms: milliseconds });

/** Null for a profile without a song that can be played. */
export function toProfileCardSong(record: unknown): ProfileCardSong | null {
  const song = playableSong(record);
  if (!song?.url.startsWith('https://')) return null;
  return { id: song.id, url: song.url, durationMs: song.duration_ms || SONG_CLIP_MS };
}

/** The type to send a picked file with; null when it is no song. */
export function songMimeType(mimeType: string | null, fileName: string | null): string | null {
  const plainType = (mimeType ?? '').split(';')[0]?.trim().toLowerCase();
  const known = SONG_FILE_TYPES.find((type) => type === plainType);
  const ending = (fileName ?? '').split('.').pop()?.toLowerCase() ?? '';
  return known ?? TYPES_BY_ENDING.get(ending) ?? null;
}

/** Minutes and seconds, as a clock shows them. */
export function formatSongClock(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
