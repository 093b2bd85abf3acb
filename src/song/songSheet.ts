import { createStore, type StoreApi } from 'zustand/vanilla';
import { showAlert } from '../device/alert';
import { subscribeToAppState } from '../device/appState';
import { discardFile } from '../device/discardFile';
import { pickDocument } from '../device/documentPicker';
import type { PickedDocument } from '../device/documentPickerTypes';
import { isNotTaken, isRefusal } from '../services/requests/apiErrors';
import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { forSameMember } from '../services/session/sameMember';
import { haptic } from '../ui/haptic';
import { askAfterLostAnswer } from './mySong';
import { cancelSongUpload, getSongUpload, saveMySong } from './songClient';
import { createSongPreview, type SongPreview } from './songPreview';
import { type MySong, SONG_CLIP_MS, SONG_FILE_TYPES, type SongUpload, songMimeType } from './songRecords';
import { requireSongSize, SONG_UPLOAD_CANCELLED, type SongUploadProgress, uploadSongFile } from './songUpload';

export type SongSheetState =
  | { phase: 'choose' }
  | { phase: 'uploading'; fileName: string | null; progress: SongUploadProgress }
  | {
      phase: 'pick';
      upload: SongUpload;
      startMs: number;
      previewAddress: string | null;
      saving: boolean;
      error: string | null;
    }
  | { phase: 'error'; message: string };

const CANNOT_OPEN = "We couldn't open your files. Please try again.";

interface SongSheetOptions {
  /** An earlier upload, of which the member picks another minute. It belongs to the saved song and is never deleted. */
  repick: { uploadId: SongUpload['upload_id']; startMs: number | null } | null;
  onSaved: (song: MySong) => void;
  onClose: () => void;
}

/** One opening of the sheet. */
export interface SongSheet extends SongSheetOptions {
  state: StoreApi<SongSheetState>;
  preview: SongPreview;
  memory: {
    /** Raised by whatever overtakes work that still runs. */
    generation: number;
    isEnded: boolean;
    /** What the service holds for this sheet alone. */
    ownUpload: SongUpload | null;
    /** The phone's copy of the picked file. */
    localFile: string | null;
    isSaving: boolean;
    isPicking: boolean;
    unfollow: () => void;
  };
}

/** The part that plays: a shorter song plays whole. */
export const clipLengthMs = ({ duration_ms: songMs }: SongUpload): number =>
  Math.min(SONG_CLIP_MS, songMs || SONG_CLIP_MS);

interface ChosenMinute {
  upload: SongUpload;
  startMs: number;
}

const isSaved = ({ upload, startMs }: ChosenMinute, { song, pending_song }: MySong): boolean =>
  [song, pending_song].some(
    (own) =>
      String(own?.upload_id) === String(upload.upload_id) &&
      own?.start_ms === Math.max(0, Math.round(startMs)) &&
      !UNSAVED.includes(own.status),
  );

/** What became of an earlier try with the same minute. */
const UNSAVED: readonly string[] = ['rejected', 'failed'];

export function openSongSheet(options: SongSheetOptions): SongSheet {
  const preview = createSongPreview();
  const sheet: SongSheet = {
    ...options,
    state: createStore<SongSheetState>(() => ({ phase: 'choose' })),
    preview,
    memory: {
      generation: 0,
      isEnded: false,
      ownUpload: null,
      localFile: null,
      isSaving: false,
      isPicking: false,
      // The system would go on by itself with a player that it has silenced.
      unfollow: subscribeToAppState(preview.release),
    },
  };
  if (options.repick) void reopen(sheet, options.repick);
  return sheet;
}

const show = ({ state }: SongSheet, next: SongSheetState): void => state.setState(next, true);

const fail = (sheet: SongSheet, error: unknown) => show(sheet, { phase: 'error', message: getErrorMessage(error) });

function forgetFile(sheet: SongSheet): void {
  const { memory } = sheet;
  sheet.preview.release();
  if (memory.localFile) discardFile(memory.localFile);
  memory.localFile = null;
}

function giveUpUpload(sheet: SongSheet): void {
  const { memory } = sheet;
  if (memory.ownUpload) void cancelSongUpload(memory.ownUpload.upload_id);
  memory.ownUpload = null;
}

const pickFrom = (sheet: SongSheet, upload: SongUpload, startMs: number) =>
  show(sheet, {
    phase: 'pick',
    upload,
    startMs,
    previewAddress: sheet.memory.localFile ?? upload.preview_url,
    saving: false,
    error: null,
  });

async function reopen(sheet: SongSheet, { uploadId, startMs }: NonNullable<SongSheetOptions['repick']>): Promise<void> {
  const { memory } = sheet;
  const own = memory.generation;
  show(sheet, { phase: 'uploading', fileName: null, progress: { phase: 'reading', fraction: 0.5 } });
  try {
    const upload = await getSongUpload(uploadId);
    if (own !== memory.generation) return;
    if (upload.status !== 'ready') throw new Error(upload.error_message || 'Please choose your song file again.');
    pickFrom(sheet, upload, startMs ?? upload.suggested_start_ms);
  } catch (error) {
    if (own === memory.generation) fail(sheet, error);
  }
}

export async function chooseFile(sheet: SongSheet): Promise<void> {
  const { memory } = sheet;
  // The system refuses a second dialog while the first one opens.
  if (memory.isPicking) return;
  haptic.soft();
  const own = memory.generation;
  memory.isPicking = true;
  let file: PickedDocument | null;
  try {
    file = await pickDocument(SONG_FILE_TYPES);
  } catch {
    if (own === memory.generation) fail(sheet, CANNOT_OPEN);
    return;
  } finally {
    memory.isPicking = false;
  }
  if (!file || own !== memory.generation) return;
  const mimeType = songMimeType(file.mimeType, file.name);
  if (!mimeType) {
    sheet.preview.stop();
    fail(sheet, 'Use an MP3, M4A, WAV or OGG file.');
    return;
  }
  giveUpUpload(sheet);
  forgetFile(sheet);
  await sendFile(sheet, file, mimeType);
}

async function sendFile(sheet: SongSheet, file: PickedDocument, mimeType: string): Promise<void> {
  const { memory } = sheet;
  memory.generation += 1;
  const own = memory.generation;
  const fileName = file.name || 'Your song';
  const showProgress = (progress: SongUploadProgress) => {
    if (own === memory.generation) show(sheet, { phase: 'uploading', fileName, progress });
  };
  showProgress({ phase: 'uploading', fraction: 0 });
  try {
    requireSongSize(file.size);
    const uri = await file.copy().catch(() => {
      throw new Error(CANNOT_OPEN);
    });
    if (own !== memory.generation) {
      discardFile(uri);
      return;
    }
    memory.localFile = uri;
    const { name, size } = file;
    const ready = await uploadSongFile(
      { uri, mimeType, name, size },
      { onProgress: showProgress, isCancelled: () => own !== memory.generation },
    );
    if (own !== memory.generation) {
      void cancelSongUpload(ready.upload_id);
      return;
    }
    if (!sheet.repick) memory.ownUpload = ready;
    pickFrom(sheet, ready, ready.suggested_start_ms);
    haptic.success();
  } catch (error) {
    if (own !== memory.generation) return;
    const message = getErrorMessage(error);
    fail(sheet, message === SONG_UPLOAD_CANCELLED ? "Your song didn't upload. Please try again." : message);
  }
}

function changePick(sheet: SongSheet, change: Partial<Extract<SongSheetState, { phase: 'pick' }>>): void {
  const shown = sheet.state.getState();
  if (shown.phase === 'pick') show(sheet, { ...shown, ...change });
}

async function saved({ upload, startMs }: ChosenMinute): Promise<MySong> {
  try {
    return await saveMySong(upload.upload_id, startMs);
  } catch (error) {
    const state = isRefusal(error) ? null : await askAfterLostAnswer();
    if (state && isSaved({ upload, startMs }, state)) return state;
    throw error;
  }
}

const IN_DOUBT = { title: 'Song may not be saved', message: 'Open your song again to see if it was saved.' };

export async function saveSong(sheet: SongSheet): Promise<void> {
  const { state, memory } = sheet;
  const shown = state.getState();
  if (shown.phase !== 'pick' || memory.isSaving) return;
  const own = memory.generation;
  const follow = forSameMember();
  sheet.preview.stop();
  memory.isSaving = true;
  changePick(sheet, { saving: true, error: null });
  try {
    const song = await saved(shown);
    // The song is saved even when the sheet has gone meanwhile.
    memory.ownUpload = null;
    follow(() => sheet.onSaved(song));
    if (own !== memory.generation) return;
    haptic.success();
    sheet.onClose();
  } catch (error) {
    const isRefused = isNotTaken(error);
    // Without an answer the song may be saved, and it lives on its upload.
    if (!isRefused) memory.ownUpload = null;
    if (own === memory.generation) changePick(sheet, { saving: false, error: getErrorMessage(error) });
    else {
      giveUpUpload(sheet);
      // Whoever has closed the sheet believes that the song is on the profile.
      const news = isRefused ? { title: 'Song not saved', message: getErrorMessage(error) } : IN_DOUBT;
      if (!isAccountUnavailableError(error)) follow(() => showAlert(news));
    }
  } finally {
    memory.isSaving = false;
  }
}

/** The sheet has gone, on whatever way: what still runs for it is dropped. */
export function endSongSheet(sheet: SongSheet): void {
  const { memory } = sheet;
  if (memory.isEnded) return;
  memory.isEnded = true;
  memory.generation += 1;
  memory.unfollow();
  // A save that still runs may need it.
  if (!memory.isSaving) giveUpUpload(sheet);
  forgetFile(sheet);
}

export function chooseStart(sheet: SongSheet, startMs: number): void {
  sheet.preview.stop();
  changePick(sheet, { startMs });
}

export function togglePreview({ state, preview }: SongSheet): void {
  const shown = state.getState();
  if (shown.phase !== 'pick') return;
  if (preview.state.getState().playing) {
    preview.stop();
    return;
  }
  if (!shown.previewAddress) return;
  haptic.soft();
  void preview.play({
    address: shown.previewAddress,
    startMs: shown.startMs,
    lengthMs: clipLengthMs(shown.upload),
  });
}

/** The member closes the sheet. */
export function closeSongSheet(sheet: SongSheet): void {
  endSongSheet(sheet);
  sheet.onClose();
}
