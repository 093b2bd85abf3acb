/*
 * Runs uploadSongFile from start to end on fake timers, with the service's replies and the phone's
 * file transfer played by mocks. beforeEach sets the shared variables back to a song that
 * succeeds; a test then changes the replies, calls send, ends the transfer through `transfer` and
 * moves the clock. What counts is the outcome, the number of finalize calls and whether the upload
 * was deleted at the service. The waits in the tests follow the pauses and limits in
 * songUpload.ts, so a change there has to be made here too.
 */
import { files } from '../device/files';
import type { FileUpload } from '../device/fileTypes';
import { ApiError } from '../services/requests/apiErrors';
import { askAboutSong, cancelSongUpload, getSongUpload } from './songClient';
import { type SongUploadProgress, uploadSongFile } from './songUpload';

// Jest lifts this call above the imports, so songUpload.ts gets the mocks as well. The rest of the
// client stays real, since the upload also uses its path helper and its error text.
jest.mock('./songClient', () => ({
  ...jest.requireActual('./songClient'),
  askAboutSong: jest.fn(),
  getSongUpload: jest.fn(),
  cancelSongUpload: jest.fn(async () => {}),
}));

const ask = jest.mocked(askAboutSong);

const SECOND = 1000;
const FILE = { uri: 'file:///1.mp3', mimeType: 'audio/mpeg', name: '1.mp3', size: 10 };
const analysing = { upload_id: 7, status: 'analysing' };
const ready = { upload_id: 7, status: 'ready' };

/** What the service says to each try at the last step; the last word stands. */
let finalizeReplies: unknown[];
/**
 * Filled once files.put is called; `end` settles the transfer with an HTTP status.
 */
let transfer: { upload: FileUpload; end: (status: number) => void };
let isCancelled: boolean;
let progress: SongUploadProgress[];

beforeEach(() => {
  jest.useFakeTimers();
  // Clears the recorded calls only: the mocks keep their implementations, so cancelSongUpload
  // still returns a promise.
  jest.clearAllMocks();
  finalizeReplies = [ready];
  isCancelled = false;
  progress = [];
  ask.mockImplementation(async (path) => {
    if (path === '/uploads') return { upload_id: 7, upload_url: 'https://storage/7' };
    // The last reply is never shifted out: [409, analysing] gives 409 once and then analysing for
    // every further try.
    const reply = finalizeReplies.length > 1 ? finalizeReplies.shift() : finalizeReplies[0];
    if (reply instanceof Error) throw reply;
    return reply;
  });
  jest.spyOn(files, 'put').mockImplementation(
    (upload) =>
      new Promise((resolve, reject) => {
        transfer = { upload, end: (status) => resolve({ status, body: '' }) };
        // As the phone does: a cancelled transfer rejects as well.
        upload.signal?.addEventListener('abort', () => reject(new Error('The operation was aborted.')));
      }),
  );
});
afterEach(() => jest.useRealTimers());

/** Sends the song; the outcome is a status or the words of the failure. */
async function send() {
  const outcome = uploadSongFile(FILE, {
    isCancelled: () => isCancelled,
    onProgress: (step) => progress.push(step),
  }).then(
    ({ status }) => status,
    (error: Error) => error.message,
  );
  // Moves no time, but lets the pending promises run, so that files.put has been called and
  // `transfer` is set when send returns. The outcome comes wrapped in an object because an async
  // function would otherwise wait for it.
  await jest.advanceTimersByTimeAsync(0);
  return { outcome };
}

const finalizeCalls = () => ask.mock.calls.filter(([path]) => path === '/uploads/7/finalize').length;
const deleted = () => jest.mocked(cancelSongUpload).mock.calls;

test('the service is asked again while the storage is late, and is given time to read', async () => {
  // Four refusals and then a reply use up exactly the five tries that finalize has.
  finalizeReplies = [...Array.from({ length: 4 }, () => new ApiError('Too early', 409)), analysing];
  // Each poll reports progress before it asks. Three entries come before the polls, so the sixth
  // poll makes nine and is the first to hear "ready".
  jest.mocked(getSongUpload).mockImplementation(async () => (progress.length < 9 ? analysing : ready) as never);
  const { outcome } = await send();
  transfer.upload.onProgress?.({ bytesSent: 5, totalBytes: 10 });
  transfer.end(200);
  // The tries fall at 0, 1500, 3000 and 4500 ms; one millisecond before 6000 the fifth must not
  // have happened.
  await jest.advanceTimersByTimeAsync(4 * 1500 - 1);
  expect(finalizeCalls()).toBe(4);
  // The first millisecond brings the fifth try, then come five quick polls of a second each and
  // one slow poll of 2500 ms. Six polls of twelve give the final 0.50.
  await jest.advanceTimersByTimeAsync(1 + 5 * SECOND + 2500);
  expect(await outcome).toBe('ready');
  expect(progress.map(({ phase, fraction }) => `${phase} ${fraction.toFixed(2)}`)).toEqual([
    'uploading 0.00',
    'uploading 0.50',
    'reading 0.00',
    ...['reading 0.08', 'reading 0.17', 'reading 0.25', 'reading 0.33', 'reading 0.42', 'reading 0.50'],
  ]);
  expect(deleted()).toEqual([]);
});

test.each([
  {
    name: 'the storage refuses it',
    status: 403,
    finalized: ready,
    says: "Your song didn't upload. Please try again.",
    deletes: 1,
    tries: 0,
  },
  {
    name: 'it never shows up',
    status: 200,
    finalized: new ApiError('Still too early', 409),
    says: 'Still too early',
    deletes: 0,
    tries: 5,
  },
  {
    name: 'it is no song',
    status: 200,
    finalized: { ...analysing, status: 'failed' },
    says: "We couldn't read that file as a song. Try an MP3 or M4A file.",
    deletes: 0,
    tries: 1,
  },
])('a file fails because $name', async ({ status, finalized, says, deletes, tries }) => {
  finalizeReplies = [finalized];
  const { outcome } = await send();
  transfer.end(status);
  // Longer than the four pauses between five tries, which take 6 seconds.
  await jest.advanceTimersByTimeAsync(10 * SECOND);
  expect(await outcome).toBe(says);
  expect(finalizeCalls()).toBe(tries);
  // Only the refused file is deleted: once the transfer has succeeded, a failure without a
  // cancellation leaves the upload at the service.
  expect(deleted()).toHaveLength(deletes);
});

test('progress without a new byte for a minute ends the transfer, in words of our own', async () => {
  const { outcome } = await send();
  // Fourteen rounds of 5 seconds make 70 seconds, in which the byte count stays at 5: reports
  // alone must not count as movement.
  for (let second = 0; second <= 65; second += 5) {
    transfer.upload.onProgress?.({ bytesSent: 5, totalBytes: 10 });
    await jest.advanceTimersByTimeAsync(5 * SECOND);
  }
  expect(await outcome).toBe('Your song upload stopped on this connection. Please try again.');
  expect(transfer.upload.signal?.aborted).toBe(true);
  expect(deleted()).toEqual([[7]]);
});

test.each([
  { during: 'the transfer', arrives: false, finalized: ready },
  { during: 'the wait for the storage', arrives: true, finalized: new ApiError('Too early', 409) },
  { during: 'the reading', arrives: true, finalized: analysing },
])('given up during $during, it is deleted once', async ({ arrives, finalized }) => {
  finalizeReplies = [finalized];
  jest.mocked(getSongUpload).mockResolvedValue(analysing as never);
  const { outcome } = await send();
  if (arrives) transfer.end(200);
  // Half a second is shorter than the first poll's pause and the pause between finalize tries, so
  // the member gives up in the middle of a wait.
  await jest.advanceTimersByTimeAsync(500);
  isCancelled = true;
  await jest.advanceTimersByTimeAsync(5 * SECOND);
  expect(await outcome).toBe('cancelled');
  // Goes well past the 480-second transfer limit, so that a timer left running would show up as a
  // second deletion.
  await jest.advanceTimersByTimeAsync(600 * SECOND);
  expect(deleted()).toEqual([[7]]);
});

test('given up while a question about it fails, it is deleted all the same', async () => {
  finalizeReplies = [analysing];
  jest.mocked(getSongUpload).mockImplementation(async () => {
    // The flag changes while the request runs and the request then throws, so no check for
    // cancellation comes after it. Only the catch block of uploadSongFile can still notice and
    // delete.
    isCancelled = true;
    throw new Error('No connection');
  });
  const { outcome } = await send();
  transfer.end(200);
  await jest.advanceTimersByTimeAsync(2 * SECOND);
  await outcome;
  expect(deleted()).toEqual([[7]]);
});
