/*
 * Checks the signed upload together with its watchdog, with the file layer's put replaced and the
 * clock faked. The replacement hands each test the upload it was given and both ends of its
 * promise. A test starts a transfer, reports bytes or moves the time, and then compares the
 * outcome as plain text.
 */
import { files } from '../device/files';
import type { FileUpload } from '../device/fileTypes';
import { uploadFileToSignedUrl } from './signedUpload';

const SECOND = 1000;

let sent: FileUpload;
let answer: (reply: { status: number; body: string }) => void;
let breakOff: (error: Error) => void;

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(files, 'put').mockImplementation((upload) => {
    sent = upload;
    return new Promise((resolve, reject) => {
      answer = resolve;
      breakOff = reject;
      // Fails with words of its own on an abort, so the tests also prove that the reason for
      // giving up gets ahead of them.
      upload.signal?.addEventListener('abort', () => reject(new Error('aborted')));
    });
  });
});

afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

/**
 * Shared by all tests and not emptied in between; the exact comparison in the first test relies on
 * running before the others add shares.
 */
const shares: number[] = [];
const start = () => {
  const outcome = uploadFileToSignedUrl('https://storage/1', 'file:///1.jpg', 'image/jpeg', (share) =>
    shares.push(share),
  );
  // Handles a rejection from the start, so one that comes while the clock is being moved isn't
  // left unhandled.
  return outcome.then(
    () => 'stored',
    (error: Error) => error.message,
  );
};

test('the file is sent as it is, for a year of caching, and its way is told', async () => {
  const outcome = start();
  expect(sent.headers).toEqual({
    'Content-Type': 'image/jpeg',
    'cache-control': 'max-age=31536000, immutable',
    'x-upsert': 'false',
  });
  sent.onProgress?.({ bytesSent: 5, totalBytes: 10 });
  // 12 of 10 is capped at 1 and a total of 0 gives no share, so three reports leave two shares.
  sent.onProgress?.({ bytesSent: 12, totalBytes: 10 });
  sent.onProgress?.({ bytesSent: 12, totalBytes: 0 });
  answer({ status: 200, body: '' });
  expect(await outcome).toBe('stored');
  expect(shares).toEqual([0.5, 1]);
  // The watchdog's interval has to be gone once the transfer has ended.
  expect(jest.getTimerCount()).toBe(0);
});

test.each([
  { status: 403, body: '', message: 'Signed upload failed: HTTP 403' },
  { status: 409, body: 'Duplicate', message: 'Signed upload failed: Duplicate' },
])('the storage answers $status "$body"', async ({ status, body, message }) => {
  const outcome = start();
  answer({ status, body });
  expect(await outcome).toBe(message);
});

test('a lost connection is told without names of hosts', async () => {
  const outcome = start();
  breakOff(new Error('Unable to resolve host "storage": No address associated with hostname'));
  expect(await outcome).toMatch(/^Photo upload was interrupted\./);
});

// The last new byte comes at 50 s, and the report at 80 s repeats the same 5 bytes, so it doesn't
// count. At 109 s only 59 s have passed; the check at 110 s finds the full 60.
test('a transfer without a new byte for a minute is given up', async () => {
  const outcome = start();
  jest.advanceTimersByTime(50 * SECOND);
  sent.onProgress?.({ bytesSent: 5, totalBytes: 10 });
  jest.advanceTimersByTime(30 * SECOND);
  sent.onProgress?.({ bytesSent: 5, totalBytes: 10 });
  jest.advanceTimersByTime(29 * SECOND);
  expect(sent.signal?.aborted).toBe(false);
  jest.advanceTimersByTime(1 * SECOND);
  expect(await outcome).toMatch(/^Photo upload stalled on this connection\./);
  expect(sent.signal?.aborted).toBe(true);
});

// A new byte every 30 s keeps the transfer from counting as stalled, and the tenth step reaches
// the total limit of 300 s.
test('a transfer that creeps on is given up after five minutes', async () => {
  const outcome = start();
  for (let bytesSent = 1; bytesSent <= 10; bytesSent += 1) {
    expect(sent.signal?.aborted).toBe(false);
    sent.onProgress?.({ bytesSent, totalBytes: 1000 });
    jest.advanceTimersByTime(30 * SECOND);
  }
  expect(await outcome).toMatch(/^Photo upload timed out on this connection\./);
});
