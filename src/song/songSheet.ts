import { createStore, type StoreApi } from 'zustand/vanilla';
import { subscribeToAppState } from '../device/appState';
import { pickDocument } from '../device/documentPicker';
import type { PickedDocument } from '../device/documentPickerTypes';
import { files } from '../device/files';
import { ApiError, isRefusal } from '../services/requests/apiErrors';
import { getErrorMessage } from '../services/requests/errorText';
import { forSameMember } from '../services/session/sameMember';
import { haptic } from '../ui/haptic';
import { askAfterLostAnswer } from './mySong';
import { cancelSongUpload, getSongUpload, saveMySong } from './songClient';
import { createSongPreview, type SongPreview } from './songPreview';
import { type MySong, SONG_CLIP_MS, SONG_FILE_TYPES, type SongUpload, songMimeType } from './songRecords';
import { requireSongSize, SONG_UPLOAD_CANCELLED, type SongUploadProgress, uploadSongFile } from './songUpload';

export type SongSheetView =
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
export interface SongSheet {
  view: StoreApi<SongSheetView>;
  preview: SongPreview;
  chooseFile(): Promise<void>;
  chooseStart(startMs: number): void;
  togglePreview(): void;
  save(): Promise<void>;
  /** The member closes the sheet. */
  close(): void;
  /** The sheet has gone, on whatever way: what still runs for it is dropped. */
  end(): void;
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

export function openSongSheet({ repick, onSaved, onClose }: SongSheetOptions): SongSheet {
  const view = createStore<SongSheetView>(() => ({ phase: 'choose' }));
  const preview = createSongPreview();
  const show = (next: SongSheetView) => view.setState(next, true);
  /** Raised by whatever overtakes work that still runs. */
  let generation = 0;
  let isEnded = false;
  /** What the service holds for this sheet alone. */
  let ownUpload: SongUpload | null = null;
  /** The phone's copy of the picked file. */
  let localFile: string | null = null;
  let isSaving = false;
  let isPicking = false;
  // The system would go on by itself with a player that it has silenced.
  const unfollow = subscribeToAppState(preview.release);

  const fail = (error: unknown) => show({ phase: 'error', message: getErrorMessage(error) });

  function forgetFile(): void {
    preview.release();
    if (localFile) deleteCopy(localFile);
    localFile = null;
  }

  function giveUpUpload(): void {
    if (ownUpload) void cancelSongUpload(ownUpload.upload_id);
    ownUpload = null;
  }

  const pickFrom = (upload: SongUpload, startMs: number) =>
    show({
      phase: 'pick',
      upload,
      startMs,
      previewAddress: localFile ?? upload.preview_url,
      saving: false,
      error: null,
    });

  async function reopen({ uploadId, startMs }: NonNullable<SongSheetOptions['repick']>): Promise<void> {
    const own = generation;
    show({ phase: 'uploading', fileName: null, progress: { phase: 'reading', fraction: 0.5 } });
    try {
      const upload = await getSongUpload(uploadId);
      if (own !== generation) return;
      if (upload.status !== 'ready') throw new Error(upload.error_message || 'Please choose your song file again.');
      pickFrom(upload, startMs ?? upload.suggested_start_ms);
    } catch (error) {
      if (own === generation) fail(error);
    }
  }

  async function chooseFile(): Promise<void> {
    // The system refuses a second dialog while the first one opens.
    if (isPicking) return;
    haptic.soft();
    const own = generation;
    isPicking = true;
    let file: PickedDocument | null;
    try {
      file = await pickDocument(SONG_FILE_TYPES);
    } catch {
      if (own === generation) fail(CANNOT_OPEN);
      return;
    } finally {
      isPicking = false;
    }
    if (!file || own !== generation) return;
    const mimeType = songMimeType(file.mimeType, file.name);
    if (!mimeType) {
      preview.stop();
      fail('Use an MP3, M4A, WAV or OGG file.');
      return;
    }
    giveUpUpload();
    forgetFile();
    await upload(file, mimeType);
  }

  async function upload(file: PickedDocument, mimeType: string): Promise<void> {
    generation += 1;
    const own = generation;
    const fileName = file.name || 'Your song';
    const showProgress = (progress: SongUploadProgress) => {
      if (own === generation) show({ phase: 'uploading', fileName, progress });
    };
    showProgress({ phase: 'uploading', fraction: 0 });
    try {
      requireSongSize(file.size);
      const uri = await file.copy().catch(() => {
        throw new Error(CANNOT_OPEN);
      });
      if (own !== generation) {
        deleteCopy(uri);
        return;
      }
      localFile = uri;
      const { name, size } = file;
      const ready = await uploadSongFile(
        { uri, mimeType, name, size },
        { onProgress: showProgress, isCancelled: () => own !== generation },
      );
      if (own !== generation) {
        void cancelSongUpload(ready.upload_id);
        return;
      }
      if (!repick) ownUpload = ready;
      pickFrom(ready, ready.suggested_start_ms);
      haptic.success();
    } catch (error) {
      if (own !== generation) return;
      const message = getErrorMessage(error);
      fail(message === SONG_UPLOAD_CANCELLED ? "Your song didn't upload. Please try again." : message);
    }
  }

  function changePick(change: Partial<Extract<SongSheetView, { phase: 'pick' }>>): void {
    const shown = view.getState();
    if (shown.phase === 'pick') show({ ...shown, ...change });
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

  async function save(): Promise<void> {
    const shown = view.getState();
    if (shown.phase !== 'pick' || isSaving) return;
    const own = generation;
    const follow = forSameMember();
    preview.stop();
    isSaving = true;
    changePick({ saving: true, error: null });
    try {
      const song = await saved(shown);
      // The song is saved even when the sheet has gone meanwhile.
      ownUpload = null;
      follow(() => onSaved(song));
      if (own !== generation) return;
      haptic.success();
      onClose();
    } catch (error) {
      const isRefused = error instanceof ApiError && error.status !== undefined;
      // Without an answer the song may be saved, and it lives on its upload.
      if (!isRefused) ownUpload = null;
      if (own === generation) changePick({ saving: false, error: getErrorMessage(error) });
      else giveUpUpload();
    } finally {
      isSaving = false;
    }
  }

  function end(): void {
    if (isEnded) return;
    isEnded = true;
    generation += 1;
    unfollow();
    // A save that still runs may need it.
    if (!isSaving) giveUpUpload();
    forgetFile();
  }

  if (repick) void reopen(repick);
  return {
    view,
    preview,
    chooseFile,
    chooseStart(startMs) {
      preview.stop();
      changePick({ startMs });
    },
    togglePreview() {
      const shown = view.getState();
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
    },
    save,
    close() {
      end();
      onClose();
    },
    end,
  };
}

/** Deletes the copy of a picked song. Such copies would fill a small phone: each is some megabytes. */
function deleteCopy(uri: string): void {
  try {
    files.delete(uri);
  } catch {
    // The system clears the cache folder by itself.
  }
}
