import { uploadProfilePhotoNow } from '../../media/profilePhotoUpload';
import { fetchMyPhotos } from '../../services/api/photoApi';
import { type HeldService, holdService, makeSession } from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import type { OwnPhotoList } from '../ownPhotoList';
import { followPhotos } from './followPhotos';
import { startReplacing, takeCroppedPhoto } from './newPhotos';
import { makeMainPhoto, removePhoto } from './photoChanges';
import { openPhotoEditor, type PhotoEditor } from './photoEditor';

jest.mock('../../media/profilePhotoUpload');

const PHOTOS = 'GET /profiles/me/photos';
const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((name) => `https://media/${name}.jpg`) as [
  string,
  string,
  string,
  string,
];
const ids = new Map([a, b, c, d].map((url, index) => [url, index + 1]));

let service: HeldService;
let photos: string[];
let editor: PhotoEditor;
let stop: () => void;

const list: OwnPhotoList = {
  read: () => photos,
  change: (change) => {
    photos = change(photos);
  },
  tell: async (send) => {
    await send();
  },
  sendOrder: async () => {},
  refresh: fetchMyPhotos,
};

const alerts = () => [...document.querySelectorAll('dialog')].map((dialog) => dialog.getAttribute('aria-label'));
const records = (...urls: string[]) => urls.map((url) => ({ id: ids.get(url), url, moderation_status: 'approved' }));

beforeEach(async () => {
  document.body.innerHTML = '';
  service = holdService();
  await clearSession();
  await saveSession(makeSession('rudo@x.example'));
  photos = [a, b, c];
  editor = openPhotoEditor(list, () => {});
  stop = followPhotos(editor);
  await (await service.next(PHOTOS)).answer(200, records(a, b, c));
});

afterEach(() => {
  stop();
  jest.restoreAllMocks();
});

test('a refused main photo goes back to its place, and nothing else does', async () => {
  const move = makeMainPhoto(editor, c);
  expect(photos).toEqual([c, a, b]);
  const call = await service.next('POST /profiles/me/photos/3/primary');
  // Meanwhile one photo came and another went.
  photos = [c, b, d];
  await call.answer(409, { detail: 'Photo update already in progress' });
  await move;
  expect([photos, alerts()]).toEqual([[b, d, c], ['Main photo not changed']]);
});

test.each([
  { name: 'gone already: it stays away', status: 404, detail: 'Photo not found', left: [a, c] },
  {
    name: 'the last one: it is back, and the ways on are named',
    status: 400,
    detail: 'Your profile needs at least one photo.',
    left: [a, b, c],
    told: ['Your profile needs a photo'],
  },
  {
    name: 'not now: it is back in its place',
    status: 503,
    detail: 'Try later',
    hosted: [a, b, c],
    left: [a, b, c],
    told: ['Delete failed'],
  },
  { name: 'done, but nobody heard so: it stays away', status: 504, hosted: [a, c], left: [a, c] },
])('a removal that fails, $name', async ({ status, detail, hosted, left, told = [] }) => {
  const removal = removePhoto(editor, b);
  expect(photos).toEqual([a, c]);
  await (await service.next('DELETE /profiles/me/photos/2')).answer(status, { detail });
  if (hosted) await (await service.next(PHOTOS)).answer(200, records(...hosted));
  await removal;
  expect([photos, alerts()]).toEqual([left, told]);
  // Only the service knows what is left now.
  expect(await service.waiting()).toContain(PHOTOS);
});

test.each([
  { change: removePhoto, title: 'Delete failed' },
  { change: makeMainPhoto, title: 'Main photo not changed' },
  { change: startReplacing, title: 'Photo not replaced' },
])('a photo that can’t be looked up is not taken for gone: $title', async ({ change, title }) => {
  editor.state.setState({ records: [] });
  const changing = change(editor, b);
  await (await service.next(PHOTOS)).answer(400, { detail: 'Not now.' });
  await changing;
  expect([photos, alerts()]).toEqual([[a, b, c], [title]]);
  expect(document.body.textContent).toContain('Not now.');
});

async function replacePhoto(): Promise<void> {
  // Any call that the test can hold stands for the upload.
  jest.mocked(uploadProfilePhotoNow).mockImplementation(fetchMyPhotos as never);
  editor.state.setState(({ records: [, old = null] }) => ({ crops: { assets: [], replaces: old } }));
  await takeCroppedPhoto(editor, { uri: 'file:///cache/1.jpg', mimeType: 'image/jpeg', width: 4, height: 5 });
}

describe.each([
  { change: removePhoto, route: 'DELETE /profiles/me/photos/2', title: 'Photo not removed' },
  { change: makeMainPhoto, route: 'POST /profiles/me/photos/2/primary', title: 'Main photo not changed' },
  { change: replacePhoto, route: PHOTOS, title: 'Photo not replaced' },
])('"$title", after the editor was left', ({ change, route, title }) => {
  async function fail(meanwhile = async () => {}): Promise<void> {
    const changing = change(editor, b);
    const call = await service.next(route);
    stop();
    await meanwhile();
    await call.answer(400);
    await changing;
  }

  test('is told to the member', async () => {
    await fail();
    expect([photos, alerts()]).toEqual([[a, b, c], [title]]);
  });

  test('is nothing to the next one', async () => {
    await fail(async () => {
      await clearSession();
      await saveSession(makeSession('farai@x.example'));
      photos = [d];
    });
    expect([photos, alerts()]).toEqual([[d], []]);
  });
});
