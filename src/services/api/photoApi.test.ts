import { writeCacheFile } from '../../device/files.web';
import { UnsettledUploadError } from '../requests/apiErrors';
import { type AskedCall, makeSession, playService, reply } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';
import {
  cancelMyPhotoUpload,
  deleteMyPhoto,
  finalizeMyPhotoUpload,
  makeMyPhotoPrimary,
  registerPhotoUrl,
  uploadMyPhoto,
} from './photoApi';

const photo = { id: 6, url: 'https://media/6.jpg' };
const OUT_OF_REACH = 'Cannot upload photo right now. Check your connection and try again.';

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  await saveSession(makeSession('rudo'));
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

const outcomeOf = (call: Promise<unknown>): Promise<unknown> => call.catch((error: Error) => error.message);
const later = (ms: number, response: () => Response) =>
  new Promise<Response>((resolve) => setTimeout(() => resolve(response()), ms));

test('changes of photos run one at a time, in order, past a failure; one asked for twice is sent once', async () => {
  const asked = playService(({ path }) => later(1_000, () => reply(path.endsWith('/1') ? 400 : 200, [])));
  const changes = [deleteMyPhoto(1), deleteMyPhoto(1), makeMyPhotoPrimary(2), deleteMyPhoto(3)].map(outcomeOf);
  await jest.advanceTimersByTimeAsync(5_000);
  expect(await Promise.all(changes)).toEqual(['Photo delete failed', 'Photo delete failed', [], undefined]);
  const start = asked[0]?.at ?? 0;
  expect(asked.map(({ method, path, at }) => `${at - start} ${method} ${path}`)).toEqual([
    '0 DELETE /profiles/me/photos/1',
    '1000 POST /profiles/me/photos/2/primary',
    '2000 DELETE /profiles/me/photos/3',
  ]);

  const again = outcomeOf(deleteMyPhoto(1));
  await jest.advanceTimersByTimeAsync(1_000);
  await again;
  expect(asked).toHaveLength(4);
});

test('what one account asked for is not done for the next', async () => {
  const asked = playService(() => later(1_000, () => reply(200, photo)));
  const changes = [deleteMyPhoto(1), registerPhotoUrl(photo.url)].map(outcomeOf);
  await jest.advanceTimersByTimeAsync(500);
  await saveSession(makeSession('tariro'));
  await jest.advanceTimersByTimeAsync(5_000);
  expect((await Promise.all(changes))[1]).toBe('The signed-in account changed. Please try again.');
  expect(asked).toHaveLength(1);
});

const offline = () => Promise.reject(new TypeError('Network request failed'));

test.each([
  { name: 'the storage is slow', answers: [409, 409, 200], detail: 'Photo still uploading', gives: photo },
  { name: 'the storage never gets it', answers: [409], detail: 'photo STILL uploading', gives: 'Photo upload failed.' },
  { name: 'busy all along', answers: [503], detail: 'Come back later.', gives: 'Come back later.', unsettled: true },
  { name: 'a plain refusal', answers: [409], detail: 'Too dark.', gives: 'Too dark.', tries: 1 },
  { name: 'a network lost all along', answers: [0], gives: OUT_OF_REACH, unsettled: true },
  { name: 'a service that fails on it', answers: [500], detail: 'Sorry.', gives: 'Sorry.' },
  {
    name: 'another change under way',
    answers: [400],
    detail: 'PHOTO update already in progress (7)',
    gives: 'Another photo update is still finishing. Please try again in a moment.',
    tries: 1,
    unsettled: true,
  },
])('an uploaded photo is taken over: $name', async ({ answers, detail, gives, tries, unsettled = false }) => {
  const asked = playService((_, count) => {
    const status = answers[count - 1] ?? answers[0] ?? 0;
    return status ? reply(status, status === 200 ? photo : { detail }) : offline();
  });
  const outcome = finalizeMyPhotoUpload(7, 4).catch((error: Error) => error);
  await jest.advanceTimersByTimeAsync(10_000);
  const end = await outcome;
  expect(end instanceof Error ? end.message : end).toEqual(gives);
  // Only then may the photo be there without our knowing.
  expect(end instanceof UnsettledUploadError).toBe(unsettled);
  const waits = asked.slice(1).map(({ at }, index) => at - (asked[index]?.at ?? 0));
  expect(waits).toEqual([500, 1_000, 1_500].slice(0, (tries ?? (answers.length > 1 ? answers.length : 4)) - 1));
  expect(asked[0]).toMatchObject({ path: '/profiles/me/photos/uploads/7/finalize', body: '{"replaces_photo_id":4}' });
});

test('an upload that the service no longer knows counts as cancelled', async () => {
  playService(() => reply(404, { detail: 'Not found' }));
  await expect(cancelMyPhotoUpload(7)).resolves.toBeUndefined();
});

const fileOf = ({ body }: AskedCall) => (body as FormData).get('file') as File;

test.each([
  { name: 'at the second attempt', answers: [500, 200], gives: photo },
  { name: 'not at all', answers: [500, 500], gives: 'Sorry.' },
  { name: 'not, for a reason that stays', answers: [400], detail: 'File too large', gives: 'File too large' },
])('a photo sent through the service arrives $name', async ({ answers, detail = 'Sorry.', gives }) => {
  jest.spyOn(console, 'warn').mockImplementation();
  const uri = await writeCacheFile('photos', 'webp', new Blob(['x']));
  const asked = playService((_, count) => {
    const status = answers[count - 1] ?? 500;
    return reply(status, status === 200 ? photo : { detail });
  });
  expect(await outcomeOf(uploadMyPhoto(uri, 'image/webp'))).toEqual(gives);
  expect(asked).toHaveLength(answers.length);
  for (const call of asked) {
    expect(fileOf(call)).toMatchObject({ name: `photo_${Date.now()}.webp`, type: 'image/webp' });
    // The HTTP client names the form's type, with its boundary.
    expect(call.headers).not.toHaveProperty('Content-Type');
  }
});
