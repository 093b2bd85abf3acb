import { createStore } from 'zustand/vanilla';
import { songPlaybackAvailable } from '../device/audio';
import { onBackOnline } from '../device/backOnline';
import { documentPickerAvailable } from '../device/documentPicker';
import { ApiError } from '../services/requests/apiErrors';
import { forSameMember, whileSameMember } from '../services/session/sameMember';
import { onSessionCleared } from '../services/session/sessionStore';
import { getMySong } from './songClient';
import type { MySong, ProfileCardSong, ProfileSong } from './songRecords';

/** Whether songs can be added on this phone. */
export const songPickerAvailable = documentPickerAvailable && songPlaybackAvailable;

/** The member's own song, for every screen that shows or changes it. */
export interface MySongState {
  /** The service offers songs, and the phone can play them. */
  enabled: boolean;
  /** The first load has ended, well or badly. */
  loaded: boolean;
  state: MySong | null;
}

const UNKNOWN: MySongState = { enabled: false, loaded: false, state: null };

/** Heard on the profile, or on its way there. */
export const hasOwnSong = ({ state }: Pick<MySongState, 'state'>): boolean =>
  Boolean(state?.song || state?.pending_song);

export const mySongStore = createStore<MySongState>(() => UNKNOWN);

/** Loads and answers are counted as they begin: what began before the shown one knows less. */
let begun = 0;
let shown = 0;

onSessionCleared(() => {
  mySongStore.setState(UNKNOWN, true);
});

/** Takes over what the service answered to a change. */
export function setMySong(state: MySong): void {
  begun += 1;
  shown = begun;
  mySongStore.setState({ enabled: true, loaded: true, state });
}

/** Gives what the service answered now, null when it didn't. */
export async function refreshMySong(): Promise<MySong | null> {
  if (!songPlaybackAvailable) {
    mySongStore.setState({ enabled: false, loaded: true });
    return null;
  }
  begun += 1;
  const own = begun;
  const follow = forSameMember();
  const change = await getMySong().then(
    (state) => ({ enabled: true, state }),
    (error: unknown) => (error instanceof ApiError && error.status === 404 ? { enabled: false, state: null } : null),
  );
  follow(() => {
    const isNews = change !== null && own > shown;
    if (isNews) shown = own;
    mySongStore.setState({ ...(isNews && change), loaded: true });
  });
  return change?.state ?? null;
}

/**
 * For a change of the song whose answer was lost: how things stand at the service. Without a network nobody knows, and
 * the phone asks once there is one.
 */
export async function askAfterLostAnswer(): Promise<MySong | null> {
  const isSame = whileSameMember();
  const state = await refreshMySong();
  if (state === null) {
    const stop = onBackOnline(() => {
      stop();
      if (isSame()) void refreshMySong();
    });
  }
  return isSame() ? state : null;
}

/** What the service accepted is heard on the profile; a song in review is heard by its owner only. */
export function previewSongOf({ state }: MySongState): ProfileCardSong | null {
  const pending = state?.pending_song;
  const song = pending?.url && pending.status === 'pending_review' ? pending : state?.song;
  return song?.url ? toOwnSong(song) : null;
}

export const toOwnSong = ({ id, url, duration_ms }: ProfileSong): ProfileCardSong => ({
  id,
  url,
  durationMs: duration_ms,
});

/** What a menu says beside "Song". */
export function songRowValue({ state }: MySongState): string {
  const pending = state?.pending_song?.status;
  if (pending === 'processing' || pending === 'pending_review') return 'Being checked';
  if (state?.song) return 'Live';
  if (pending === 'rejected') return 'Not approved';
  return pending === 'failed' ? 'Try again' : 'Add';
}

export interface SongStatus {
  label: string;
  tone: 'accent' | 'muted' | 'danger';
}

const PENDING_STATUS: ReadonlyMap<string, SongStatus> = new Map<string, SongStatus>([
  ['processing', { label: 'Saving your minute…', tone: 'muted' }],
  ['pending_review', { label: 'Waiting for a quick check', tone: 'muted' }],
  ['rejected', { label: 'Not approved', tone: 'danger' }],
  ['failed', { label: "We couldn't save it", tone: 'danger' }],
]);

export const LIVE_SONG_STATUS: SongStatus = { label: 'Plays on your profile', tone: 'accent' };

export const pendingSongStatus = (status: string): SongStatus =>
  PENDING_STATUS.get(status) ?? { label: status, tone: 'muted' };
