import { finishedProfile } from '../../answers/scriptedProfile';
import { loadBrowserFiles, writeFile } from '../../device/files';
import { settle } from '../../device/scriptedSettle';
import { loadBrowserDatabases } from '../../device/sqlite';
import { clearProfilePhotoQueue, enqueueProfilePhoto, removeQueuedProfilePhoto } from '../../media/photoQueue';
import { type ProfilePhotoUploadResult, uploadProfilePhotoNow } from '../../media/profilePhotoUpload';
import { type HeldService, holdService } from '../../services/requests/scriptedService';
import { nextSave, signInMember } from '../scriptedMember';
import { getShell, showProfile } from '../shellState';
import { followPhotoQueue } from './photoQueueEvents';

jest.mock('../../media/profilePhotoUpload');

const HOSTED = 'https://media/9.jpg';
const DELETE = 'DELETE /profiles/me/photos/9';
const PICKED = 'file:///cache/ImagePicker/1.jpg';

let service: HeldService;
let endUpload = (_photo: ProfilePhotoUploadResult) => {};
let stop = () => {};

const photos = () => getShell().latestProfile?.photos;

beforeEach(async () => {
  await Promise.all([loadBrowserDatabases(), loadBrowserFiles()]);
  await writeFile(PICKED, new Blob(['jpeg']));
  jest.mocked(uploadProfilePhotoNow).mockImplementation(
    () =>
      new Promise((resolve) => {
        endUpload = resolve;
      }),
  );
  service = holdService();
  await signInMember(finishedProfile());
  stop = followPhotoQueue();
});

afterEach(async () => {
  stop();
  await clearProfilePhotoQueue();
  jest.restoreAllMocks();
});

test('an uploaded photo takes the place of its file, also during a save, and the service hears of the new list', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  showProfile(finishedProfile({ photos: ['https://media/1.jpg', localUri, 'https://media/2.jpg'] }));
  await settle();
  endUpload({ id: 9, url: HOSTED });
  await settle();
  expect(photos()).toEqual(['https://media/1.jpg', HOSTED, 'https://media/2.jpg']);
  expect((await nextSave(service)).body).toMatchObject({ photo_urls: photos() });
  expect(await service.waiting()).toEqual(['GET /profiles/me/status-bundle']);
});

test('a photo that a refresh of the profile brought before its upload was known to have ended stands there once', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  showProfile(finishedProfile({ photos: [localUri, 'https://media/2.jpg', HOSTED] }));
  await settle();
  endUpload({ id: 9, url: HOSTED });
  await settle();
  expect(photos()).toEqual([HOSTED, 'https://media/2.jpg']);
});

test('a photo that the profile doesn’t list comes first', async () => {
  await enqueueProfilePhoto(PICKED);
  await settle();
  endUpload({ id: 9, url: HOSTED });
  await settle();
  expect(photos()).toEqual([HOSTED, 'https://media/1.jpg', 'https://media/2.jpg']);
});

test('a photo removed while it was uploaded is deleted on the service, and doesn’t come back', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  showProfile(finishedProfile({ photos: ['https://media/1.jpg', localUri] }));
  await settle();
  await removeQueuedProfilePhoto(localUri);
  expect(photos()).toEqual(['https://media/1.jpg']);

  // The service has it already, and says so to a refresh.
  showProfile(finishedProfile({ photos: ['https://media/1.jpg', HOSTED] }));
  endUpload({ id: 9, url: HOSTED });
  const deletion = await service.next(DELETE);
  expect(photos()).toEqual(['https://media/1.jpg']);
  await deletion.answer(200);
  expect(photos()).toEqual(['https://media/1.jpg']);
});
