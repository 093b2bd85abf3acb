import { showAlert } from '../device/alert';
import { pickDocument } from '../device/documentPicker';
import { files } from '../device/files';
import { settle } from '../device/scriptedSettle';
import { ApiError } from '../services/requests/apiErrors';
import { cancelSongUpload, getMySong, getSongUpload, saveMySong } from './songClient';
import type { MySong, SongUpload } from './songRecords';
import { chooseFile, closeSongSheet, endSongSheet, openSongSheet, saveSong, togglePreview } from './songSheet';
import { uploadSongFile } from './songUpload';

jest.mock('../device/alert');
jest.mock('../device/documentPicker');
jest.mock('./songClient');
jest.mock('./songUpload', () => ({ ...jest.requireActual('./songUpload'), uploadSongFile: jest.fn() }));

const SAVED = { can_add: true } as MySong;

const upload = (id: number): SongUpload => ({
  upload_id: id,
  status: 'ready',
  error_message: '',
  duration_ms: 180_000,
  waveform: [],
  suggested_start_ms: 30_000,
  preview_url: null,
});

const picks = (name: string, mimeType = 'audio/mpeg') =>
  jest.mocked(pickDocument).mockResolvedValueOnce({
    name,
    mimeType,
    size: 10,
    copy: async () => `file:///cache/${name}`,
  });

/** A reply that comes when the test says so. */
function later<Value>() {
  let give: (value: Value) => void = () => {};
  let fail: (error: Error) => void = () => {};
  const reply = new Promise<Value>((resolve, reject) => {
    give = resolve;
    fail = reject;
  });
  return { reply, give, fail };
}

const deletedUploads = () => jest.mocked(cancelSongUpload).mock.calls.map(([id]) => id);
const deletedFiles = jest.spyOn(files, 'delete');

function open(repick: Parameters<typeof openSongSheet>[0]['repick'] = null) {
  const onSaved = jest.fn();
  const onClose = jest.fn();
  return { sheet: openSongSheet({ repick, onSaved, onClose }), onSaved, onClose };
}

async function openWith(id: number) {
  const opened = open();
  picks('first.mp3');
  jest.mocked(uploadSongFile).mockResolvedValueOnce(upload(id));
  await chooseFile(opened.sheet);
  return opened;
}

beforeEach(() => {
  jest.resetAllMocks();
  jest.mocked(cancelSongUpload).mockResolvedValue();
  jest.mocked(getMySong).mockRejectedValue(new Error('No connection'));
});

test('another song takes the place of the first only when it is one', async () => {
  const { sheet } = await openWith(1);
  expect(sheet.state.getState()).toMatchObject({ phase: 'pick', startMs: 30_000 });
  jest.mocked(pickDocument).mockResolvedValueOnce(null);
  await chooseFile(sheet);
  expect(sheet.state.getState()).toMatchObject({ phase: 'pick' });
  picks('film.mp4', 'video/mp4');
  await chooseFile(sheet);
  expect(sheet.state.getState()).toEqual({ phase: 'error', message: 'Use an MP3, M4A, WAV or OGG file.' });
  expect(deletedUploads()).toEqual([]);

  picks('second.mp3');
  jest.mocked(uploadSongFile).mockResolvedValueOnce(upload(2));
  await chooseFile(sheet);
  expect(deletedUploads()).toEqual([1]);
  expect(deletedFiles).toHaveBeenLastCalledWith('file:///cache/first.mp3');
  closeSongSheet(sheet);
  expect(deletedUploads()).toEqual([1, 2]);
  expect(deletedFiles).toHaveBeenLastCalledWith('file:///cache/second.mp3');
});

test('an upload of a saved song is never deleted, nor is what replaces it in that sheet', async () => {
  jest.mocked(getSongUpload).mockResolvedValue(upload(1));
  const { sheet } = open({ uploadId: 1, startMs: 5000 });
  await settle();
  expect(sheet.state.getState()).toMatchObject({ phase: 'pick', startMs: 5000 });
  picks('second.mp3');
  jest.mocked(uploadSongFile).mockResolvedValueOnce(upload(2));
  await chooseFile(sheet);
  closeSongSheet(sheet);
  expect(deletedUploads()).toEqual([]);
});

test('a sheet closed during its upload stops it, and a new one knows nothing of it', async () => {
  const old = open();
  const { reply, give } = later<SongUpload>();
  picks('first.mp3');
  jest.mocked(uploadSongFile).mockReturnValueOnce(reply);
  const choosing = chooseFile(old.sheet);
  await settle();
  const watcher = jest.mocked(uploadSongFile).mock.lastCall?.[1];
  expect(watcher?.isCancelled?.()).toBe(false);
  closeSongSheet(old.sheet);
  expect(watcher?.isCancelled?.()).toBe(true);
  const next = open();
  give(upload(1));
  await choosing;
  expect(deletedUploads()).toEqual([1]);
  expect(next.sheet.state.getState()).toEqual({ phase: 'choose' });
  endSongSheet(next.sheet);
});

test('a file that is still being copied when the sheet closes is neither sent nor kept', async () => {
  const { sheet } = open();
  const copy = later<string>();
  jest.mocked(pickDocument).mockResolvedValueOnce({
    name: 'far.mp3',
    mimeType: 'audio/mpeg',
    size: null,
    copy: () => copy.reply,
  });
  const choosing = chooseFile(sheet);
  await settle();
  expect(sheet.state.getState()).toMatchObject({ phase: 'uploading', fileName: 'far.mp3' });
  closeSongSheet(sheet);
  copy.give('file:///cache/far.mp3');
  await choosing;
  expect(uploadSongFile).not.toHaveBeenCalled();
  expect(deletedFiles).toHaveBeenLastCalledWith('file:///cache/far.mp3');
});

test('a save that ends after the sheet was closed is told, and closes nothing', async () => {
  const { sheet, onSaved, onClose } = await openWith(1);
  const { reply, give } = later<MySong>();
  jest.mocked(saveMySong).mockReturnValueOnce(reply);
  const saving = saveSong(sheet);
  closeSongSheet(sheet);
  expect(onClose).toHaveBeenCalledTimes(1);
  give(SAVED);
  await saving;
  expect(onSaved).toHaveBeenCalledWith(SAVED);
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(deletedUploads()).toEqual([]);
});

test.each([
  {
    name: 'refused',
    error: new ApiError('Please wait.', 429),
    deletes: [1],
    alert: { title: 'Song not saved', message: 'Please wait.' },
  },
  {
    name: 'without an answer, and so perhaps saved',
    error: new Error('No connection'),
    deletes: [],
    alert: { title: 'Song may not be saved', message: 'Open your song again to see if it was saved.' },
  },
  {
    name: 'that a gateway gave up, and so perhaps saved',
    error: new ApiError('No answer', 504),
    deletes: [],
    alert: { title: 'Song may not be saved', message: 'Open your song again to see if it was saved.' },
  },
])('after a save $name, closing deletes $deletes, and whoever closed before is told', async (given) => {
  const { error, deletes, alert } = given;
  for (const closesFirst of [false, true]) {
    jest.mocked(cancelSongUpload).mockClear();
    const { sheet } = await openWith(1);
    const { reply, fail } = later<MySong>();
    jest.mocked(saveMySong).mockReturnValueOnce(reply);
    const saving = saveSong(sheet);
    if (closesFirst) closeSongSheet(sheet);
    fail(error);
    await saving;
    if (!closesFirst) {
      expect(sheet.state.getState()).toMatchObject({ phase: 'pick', saving: false, error: error.message });
      closeSongSheet(sheet);
    }
    expect(deletedUploads()).toEqual(deletes);
    expect(jest.mocked(showAlert).mock.calls).toEqual(closesFirst ? [[alert]] : []);
  }
});

test.each([
  { name: 'has the song: it is saved', uploadId: 1, startMs: 30_000, isSaved: true },
  { name: 'has another minute of it: it is not', uploadId: 1, startMs: 0, isSaved: false },
  { name: 'has another song: it is not', uploadId: 7, startMs: 30_000, isSaved: false },
])('the answer to a save is lost, and the service $name', async ({ uploadId, startMs, isSaved }) => {
  const { sheet, onSaved, onClose } = await openWith(1);
  const state = { ...SAVED, pending_song: { upload_id: uploadId, start_ms: startMs, status: 'processing' } } as MySong;
  jest.mocked(saveMySong).mockRejectedValueOnce(new Error('No connection'));
  jest.mocked(getMySong).mockResolvedValueOnce(state);
  await saveSong(sheet);
  expect(onSaved.mock.calls).toEqual(isSaved ? [[state]] : []);
  expect(onClose).toHaveBeenCalledTimes(isSaved ? 1 : 0);
});

test('a preview that cannot be loaded does not start', async () => {
  const { sheet } = await openWith(1);
  const play = jest.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  jest.spyOn(HTMLMediaElement.prototype, 'pause').mockReturnValue();
  jest.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue();
  togglePreview(sheet);
  await settle();
  const sound = play.mock.contexts[0] as HTMLMediaElement;
  expect(sheet.preview.state.getState().playing).toBe(true);
  Object.defineProperty(sound, 'error', { value: { code: 4 } });
  sound.dispatchEvent(new Event('error'));
  expect(sheet.preview.state.getState().playing).toBe(false);
});
