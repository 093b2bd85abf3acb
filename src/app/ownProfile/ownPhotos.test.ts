import { finishedProfile } from '../../answers/scriptedProfile';
import { type HeldService, holdService } from '../../services/requests/scriptedService';
import { nextSave, signInMember } from '../scriptedMember';
import { getShell } from '../shellState';
import { ownPhotos } from './ownPhotos';
import { onRefreshProfile } from './profileRefresh';
import { onSaveProfile } from './profileSaves';

const PHOTOS = 'GET /profiles/me/photos';
const ME = 'GET /profiles/me';
const [a, b, c] = ['https://media/a.jpg', 'https://media/b.jpg', 'https://media/c.jpg'];
const waiting = 'file:///queue/1.jpg';

let service: HeldService;
const photos = () => getShell().userProfile?.photos;
const listOf = (...urls: string[]) => urls.map((url, id) => ({ id, url, moderation_status: 'approved' }));

beforeEach(async () => {
  service = holdService();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await signInMember(finishedProfile({ photos: [a, waiting, b] }));
});

afterEach(() => jest.restoreAllMocks());

async function refresh(...urls: string[]): Promise<void> {
  const reading = ownPhotos.refresh();
  await (await service.next(PHOTOS)).answer(200, listOf(...urls));
  await reading;
}

test('the order of another phone comes in, and a photo that took another’s place stands there', async () => {
  await refresh(b, a);
  expect(photos()).toEqual([b, waiting, a]);
  await refresh(c, a);
  expect(photos()).toEqual([c, waiting, a]);
});

test('a new order holds until the service has it', async () => {
  ownPhotos.change(() => [b, a], { isNewOrder: true });
  await refresh(a, b);
  expect(photos()).toEqual([b, a]);
  const save = onSaveProfile({ bio: 'Reader' });
  const put = await nextSave(service);
  expect(put.body).toMatchObject({ photo_urls: [b, a] });
  await put.answer(200, {});
  await save;
  await refresh(a, b);
  expect(photos()).toEqual([a, b]);
});

test('a removed photo is brought back by no answer from before its removal', async () => {
  const early = ownPhotos.refresh();
  const list = await service.next(PHOTOS);
  let finish = () => {};
  const removal = ownPhotos.tell(() => new Promise<void>((resolve) => (finish = resolve)));
  ownPhotos.change((shown) => shown.filter((photo) => photo !== a));
  await list.answer(200, listOf(a, b));
  await early;
  const whole = onRefreshProfile();
  await (await service.next(ME)).answer(200, { has_profile: true, status: 'active', photo_urls: [a, b] });
  await (await service.next('GET /profiles/me/status-bundle')).answer(200, { profile: {}, auth: {} });
  await whole;
  expect(photos()).toEqual([waiting, b]);
  finish();
  await removal;
  await refresh(b);
  expect(photos()).toEqual([waiting, b]);
});
