import { loadBrowserFiles, writeFile } from '../device/files';
import { settle } from '../device/scriptedSettle';
import { loadBrowserDatabases } from '../device/sqlite';
import { deleteMyPhoto } from '../services/api/photoApi';
import { type HeldService, holdService, makeSession } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import {
  clearProfilePhotoQueue,
  enqueueProfilePhoto,
  removeQueuedProfilePhoto,
  startPhotoQueueRun,
} from './photoQueue';
import { withoutWithdrawnPhotos } from './photoQueueDeletion';
import { getProfilePhotoQueueSnapshot, hasUnsentPhotoChanges } from './photoQueueNews';
import { readAllRows } from './photoQueueRows';

jest.mock('./signedUpload');
jest.mock('./imageCache');
jest.mock('../services/pause');
jest.mock('./imageOptimiser', () => ({
  ...jest.requireActual('./imageOptimiser'),
  compressProfileImage: async (uri: string, mimeType: string) => ({ uri, mimeType }),
}));

const PICKED = 'file:///cache/ImagePicker/1.jpg';
const SESSION = 'POST /profiles/me/photos/uploads';
const FINALIZE = 'POST /profiles/me/photos/uploads/5/finalize';
const CANCEL = 'DELETE /profiles/me/photos/uploads/5';
const DELETE = 'DELETE /profiles/me/photos/9';
const PHOTO = { id: 9, url: 'https://media/9.jpg' };

let service: HeldService;
let clock: jest.SpyInstance<number, []>;

const answer = async (route: string, status: number, body?: object) => (await service.next(route)).answer(status, body);
const openSession = (id = 5) => answer(SESSION, 200, { upload_id: id, upload_url: `https://storage/${id}` });

async function failLastStep(status: number): Promise<void> {
  for (let tries = 0; tries < 4; tries += 1) await answer(FINALIZE, status);
}

async function restart(): Promise<void> {
  await settle();
  await Promise.all([loadBrowserDatabases(), loadBrowserFiles()]);
}

async function signIn(accountKey: string): Promise<void> {
  await clearSession();
  await saveSession(makeSession(accountKey));
}

function runAfter(milliseconds: number): void {
  clock.mockReturnValue(Date.now() + milliseconds);
  startPhotoQueueRun();
}

async function expectNothingLeft(): Promise<void> {
  expect([await service.waiting(), readAllRows()]).toEqual([[], []]);
}

beforeEach(async () => {
  clock = jest.spyOn(Date, 'now');
  await restart();
  await writeFile(PICKED, new Blob(['photo']));
  await signIn('rudo');
  service = holdService();
});

afterEach(async () => {
  await clearProfilePhotoQueue();
  jest.restoreAllMocks();
});

test('a photo withdrawn before its last step is never made, also when that step waited for its turn', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  const session = await service.next(SESSION);
  void deleteMyPhoto(1);
  await session.answer(200, { upload_id: 5, upload_url: 'https://storage/5' });
  const inTheWay = await service.next('DELETE /profiles/me/photos/1');
  await removeQueuedProfilePhoto(localUri);
  await inTheWay.answer(200);
  await answer(CANCEL, 200);
  await expectNothingLeft();
});

test('a photo whose last answer was lost is deleted, over failures and restarts, and only by its member', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await openSession();
  await failLastStep(503);
  await removeQueuedProfilePhoto(localUri);
  await failLastStep(500);
  await restart();
  expect([getProfilePhotoQueueSnapshot(), hasUnsentPhotoChanges()]).toEqual([[], true]);

  await signIn('farai');
  runAfter(20_000);
  expect([await service.waiting(), hasUnsentPhotoChanges()]).toEqual([[], false]);

  await signIn('rudo');
  runAfter(20_000);
  await answer(FINALIZE, 200, PHOTO);
  for (const status of [500, 503, 500, 429, 200]) {
    runAfter(50_000);
    expect(withoutWithdrawnPhotos([PHOTO.url])).toEqual([]);
    await answer(DELETE, status);
  }
  await expectNothingLeft();
  // A list that was asked for before the deletion.
  expect(withoutWithdrawnPhotos([PHOTO.url])).toEqual([]);
});

test('a fault of the service at the last step is no word that the withdrawn photo wasn’t made', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await openSession();
  await removeQueuedProfilePhoto(localUri);
  await failLastStep(500);
  await answer(FINALIZE, 200, PHOTO);
  await answer(DELETE, 200);
  await expectNothingLeft();
});

test('a withdrawn photo that went through the service itself is not sent a second time', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await answer(SESSION, 500);
  const sending = await service.next('POST /profiles/me/photos');
  await removeQueuedProfilePhoto(localUri);
  await sending.answer(500);
  await expectNothingLeft();
});

test('a new photo waits for the place that a withdrawn one still holds', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await openSession();
  await removeQueuedProfilePhoto(localUri);
  await answer(FINALIZE, 200, PHOTO);
  await enqueueProfilePhoto(PICKED);
  await answer(DELETE, 500);
  await answer(DELETE, 500);
  await answer(SESSION, 400, { detail: 'Photo limit reached' });
  await answer(DELETE, 200);
  expect(getProfilePhotoQueueSnapshot()).toMatchObject([{ status: 'queued' }]);
});

test('an upload that the service never made a photo is forgotten', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await openSession();
  await failLastStep(503);
  await removeQueuedProfilePhoto(localUri);
  await answer(FINALIZE, 404, { detail: 'Photo upload not found' });
  await expectNothingLeft();
});

test('a withdrawn photo that the service keeps as the only one goes as soon as another is there', async () => {
  const ONLY_ONE = { detail: 'Your profile needs at least one photo.' };
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await openSession();
  const lastStep = await service.next(FINALIZE);
  await removeQueuedProfilePhoto(localUri);
  await lastStep.answer(200, PHOTO);
  await answer(DELETE, 400, ONLY_ONE);
  runAfter(1_000);
  expect(await service.waiting()).toEqual([]);

  await enqueueProfilePhoto(PICKED);
  await answer(DELETE, 400, ONLY_ONE);
  await openSession(6);
  await answer('POST /profiles/me/photos/uploads/6/finalize', 200, { id: 10, url: 'https://media/10.jpg' });
  await answer(DELETE, 200);
  expect(readAllRows()).toMatchObject([{ photo_id: 10 }]);
});
