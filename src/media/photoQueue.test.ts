/*
 * Drives the queue of profile photos from the first copy to the end of the upload, through
 * restarts, lost connections, removals and changes of account. The upload and the photo service
 * are mocks: each upload that the queue begins lands in `uploads` and stays open until the test
 * lets it succeed or fail. Database and files are the browser's own versions, so the tests can
 * look behind the queue. `heard` collects the event types in order, and is emptied where a test
 * cares only for what follows.
 */
import { files, loadBrowserFiles, writeFile } from '../device/files';
import { settle } from '../device/scriptedSettle';
import { loadBrowserDatabases, openDatabase } from '../device/sqlite';
import { steering } from '../device/steering';
import { deleteMyPhoto, fetchMyPhotos, finalizeMyPhotoUpload } from '../services/api/photoApi';
import { UnsettledUploadError } from '../services/requests/apiErrors';
import { authSessionTracker } from '../services/session/authScope';
import {
  clearProfilePhotoQueue,
  completeUploadedProfilePhoto,
  enqueueCroppedPhoto,
  enqueueProfilePhoto,
  removeQueuedProfilePhoto,
  retryQueuedProfilePhotos,
} from './photoQueue';
import { adoptProfilePhotoQueueForOwner, rekeyProfilePhotoQueueOwner } from './photoQueueAdoption';
import { getProfilePhotoQueueSnapshot, subscribeProfilePhotoQueue } from './photoQueueNews';
import { type ProfilePhotoUploadResult, uploadProfilePhotoNow } from './profilePhotoUpload';

jest.mock('./profilePhotoUpload');
jest.mock('../services/api/photoApi');

const PICKED = 'file:///cache/ImagePicker/1.jpg';

/** An upload that the queue has begun; the test decides how it ends. */
interface Upload {
  localUri: string;
  account: string | undefined;
  /** The earlier upload that it asks for first. */
  unsettled: number | null | undefined;
  /** The service is asked to make the upload a photo. */
  askFor: (uploadId: number | null) => void;
  progress: (progress: number) => void;
  /**
   * Both endings wait until things have settled, so the queue's next step has been taken when they
   * return.
   */
  succeed: (id: number) => Promise<void>;
  fail: (message: string) => Promise<void>;
}

let uploads: Upload[] = [];
let heard: string[] = [];
let unsubscribe = () => {};

/**
 * The upload begun last, which is the one under way only while a single photo is uploading.
 */
const last = () => uploads.at(-1) as Upload;
/**
 * Reads the table itself, with the rows of all accounts and those that the snapshot leaves out.
 */
const rows = () => openDatabase('livoza_profile_photo_queue.db').all('SELECT * FROM queued_profile_photos');

/**
 * The session is ended first, which makes this a change of member. `recordSessionSave` alone
 * stands for the same member under another key.
 */
async function signIn(accountKey: string): Promise<void> {
  authSessionTracker.invalidate();
  authSessionTracker.recordSessionSave(accountKey);
}

/**
 * Loads databases and files again after pending work has settled. `uploads` keeps its entries, so
 * a test can compare uploads from before and after.
 */
async function restart(): Promise<void> {
  await settle();
  await Promise.all([loadBrowserDatabases(), loadBrowserFiles()]);
}

// The mock is set up anew for each test because `resetAllMocks` takes its behaviour away at the
// end.
beforeEach(async () => {
  jest.mocked(uploadProfilePhotoNow).mockImplementation(
    (localUri, _type, options) =>
      new Promise<ProfilePhotoUploadResult>((resolve, reject) => {
        uploads.push({
          localUri,
          account: options?.accountScope,
          unsettled: options?.unsettledUploadId,
          askFor: (uploadId) => options?.onUnsettledUpload?.(uploadId),
          progress: (progress) => options?.onProgress?.({ phase: 'uploading', progress }),
          succeed: (id) => {
            resolve({ id, url: `https://media/${id}.jpg` });
            return settle();
          },
          fail: (message) => {
            reject(new Error(message));
            return settle();
          },
        });
      }),
  );
  // The picked file is written after the loading, so each test finds it in place whatever the one
  // before did to it.
  await restart();
  await writeFile(PICKED, new Blob(['photo']));
  await signIn('rudo@livoza.example');
  heard = [];
  unsubscribe = subscribeProfilePhotoQueue((event) => heard.push(event.type));
});

// The order matters: nobody listens and nobody is signed in when the open uploads are ended, so
// their failures neither reach `heard` nor start further uploads for a member. Ending an upload
// that is already over changes nothing.
afterEach(async () => {
  unsubscribe();
  authSessionTracker.invalidate();
  for (const upload of uploads) await upload.fail('the test is over');
  await clearProfilePhotoQueue();
  uploads = [];
  jest.resetAllMocks();
});

test('a photo is copied, uploaded with its account, and given up once the profile has its address', async () => {
  const item = await enqueueProfilePhoto(PICKED, 'image/png');
  // The upload must not need the picker's file any more, only the queue's own copy.
  files.delete(PICKED);
  expect(item).toMatchObject({ status: 'queued', progress: 0, retryCount: 0, mimeType: 'image/png' });
  // The extension follows the MIME type: the picked file ends in .jpg and its copy in .png.
  expect(item.localUri).toMatch(/^file:\/\/\/documents\/profile-photo-queue\/\d+_[a-z0-9]{1,6}\.png$/);
  await settle();
  expect(last()).toMatchObject({ localUri: item.localUri, account: 'rudo@livoza.example' });
  last().progress(40);
  expect(getProfilePhotoQueueSnapshot()).toMatchObject([{ status: 'uploading', progress: 40 }]);

  await last().succeed(7);
  // A finished upload keeps the status "uploading", with 100 and an address, until the profile has
  // taken it over. Address and photo id tell it from one under way.
  const uploaded = { status: 'uploading', progress: 100, remoteUrl: 'https://media/7.jpg', photoId: 7 };
  expect(getProfilePhotoQueueSnapshot()).toMatchObject([uploaded]);
  // Even a forced run must not send a finished photo a second time.
  await retryQueuedProfilePhotos({ force: true });
  expect(uploads).toHaveLength(1);

  await completeUploadedProfilePhoto(item.localUri);
  expect(getProfilePhotoQueueSnapshot()).toEqual([]);
  expect(files.exists(item.localUri)).toBe(false);
  // The report of 40 percent is one of the three status changes; an upload without a report causes
  // two.
  expect(heard).toEqual(['queued', 'status_changed', 'status_changed', 'status_changed', 'uploaded', 'removed']);
});

test.each([
  ['once it is queued', 'rudo@livoza.example', 1],
  ['also when nobody is signed in any more', '', 0],
])('the file of the cropper goes %s', async (_, account, queued) => {
  if (!account) authSessionTracker.invalidate();
  const cropped = { uri: PICKED, mimeType: 'image/jpeg', width: 4, height: 5 } as const;
  // Without a member the queue refuses the photo. The error is swallowed because only the fate of
  // the cropper's file counts here, and that file goes in both cases.
  await enqueueCroppedPhoto(cropped).catch(() => {});
  expect([files.exists(PICKED), getProfilePhotoQueueSnapshot().length]).toEqual([false, queued]);
});

test('photos survive a restart: a cut off upload begins again, a finished one does not', async () => {
  const done = await enqueueProfilePhoto(PICKED);
  const cut = await enqueueProfilePhoto(PICKED);
  await settle();
  // The photos go one after the other here: the second upload begins when the first has ended.
  await last().succeed(8);
  expect(last().localUri).toBe(cut.localUri);
  await restart();
  // The finished photo keeps its address over the restart. The other goes back to "queued" with
  // progress 0, as nothing can tell how far its transfer came.
  expect(getProfilePhotoQueueSnapshot()).toMatchObject([
    { localUri: done.localUri, status: 'uploading', remoteUrl: 'https://media/8.jpg' },
    { localUri: cut.localUri, status: 'queued', progress: 0, errorMessage: 'Waiting to retry upload' },
  ]);
  expect(files.exists(cut.localUri)).toBe(true);
});

test('a week offline: each try waits longer, none is the last, and a forced run does not wait', async () => {
  // The clock stands still, so the time of the next try minus now is exactly the wait that was
  // chosen.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now());
  await enqueueProfilePhoto(PICKED);
  await settle();
  const waits: number[] = [];
  for (let failure = 1; failure <= 9; failure += 1) {
    await last().fail('Cannot reach the server right now.');
    const [item] = getProfilePhotoQueueSnapshot();
    expect(item).toMatchObject({ status: 'queued', retryCount: failure, progress: 0 });
    waits.push((Date.parse(item?.nextRetryAt ?? '') - Date.now()) / 1000);
    // An unforced run finds the photo not yet due and begins nothing, so the count of uploads
    // still equals the count of failures.
    await retryQueuedProfilePhotos();
    expect(uploads).toHaveLength(failure);
    // Not awaited, because the run lasts as long as the upload, which the test ends only in the
    // next round.
    void retryQueuedProfilePhotos({ force: true });
    await settle();
  }
  clock.mockRestore();
  // The wait grows from 15 seconds to 600 and stays there. Up to 5 seconds may come on top, so the
  // fourth wait may be anything from 300 to just under 305.
  [15, 45, 120, 300, 600, 600, 600, 600, 600].forEach((seconds, index) => {
    expect(waits[index]).toBeGreaterThanOrEqual(seconds);
    expect(waits[index]).toBeLessThan(seconds + 5);
  });
});

test('a time that cannot be read makes a photo due', async () => {
  await enqueueProfilePhoto(PICKED);
  await settle();
  await last().fail('offline');
  // "soon" is no date, and a comparison with the number made from it would be false at any time.
  // Such a photo has to count as due, or it would wait for good.
  openDatabase('livoza_profile_photo_queue.db').run("UPDATE queued_profile_photos SET next_retry_at = 'soon'");
  void retryQueuedProfilePhotos();
  await settle();
  expect(uploads).toHaveLength(2);
});

test('a refused photo stays, with the reason, and is never tried again until it is queued again', async () => {
  const { localUri, createdAt } = await enqueueProfilePhoto(PICKED);
  await settle();
  // The message decides: this one makes the photo "failed" at once, with no time for a next try,
  // whereas "offline" puts it back in the queue.
  await last().fail('Photo limit reached');
  const failed = { status: 'failed', errorMessage: 'Photo limit reached', progress: null, nextRetryAt: null };
  expect(getProfilePhotoQueueSnapshot()).toMatchObject([failed]);
  await retryQueuedProfilePhotos({ force: true });
  expect(uploads).toHaveLength(1);
  // Queueing the queue's own file again revives the old entry with its address and creation time,
  // and makes no second copy.
  expect(await enqueueProfilePhoto(localUri)).toMatchObject({
    localUri,
    createdAt,
    status: 'queued',
    errorMessage: null,
  });
  await settle();
  expect(uploads).toHaveLength(2);
});

// Only one run at a time works for a member. What is asked for meanwhile is remembered and leads
// to at most one more run, whose kind depends on the calls.
describe('calls during a run', () => {
  const retry = (force: boolean) => void retryQueuedProfilePhotos({ force });

  test.each([
    { name: 'unforced ones: no further run', during: () => [retry(false), retry(false)], triedAgain: 0 },
    {
      name: 'one of them forced: one forced run',
      during: () => [retry(false), retry(true), retry(true)],
      triedAgain: 1,
    },
  ])('$name', async ({ during, triedAgain }) => {
    await enqueueProfilePhoto(PICKED);
    await settle();
    during();
    await last().fail('offline');
    // The failed photo now has to wait, so only a forced run tries it at once. Two unforced calls
    // leave the count at 1.
    expect(uploads).toHaveLength(1 + triedAgain);
    if (triedAgain) await last().fail('offline');
    // Two forced calls during the first run are met by one run together, so the second failure is
    // followed by no third try.
    expect(uploads).toHaveLength(1 + triedAgain);
  });

  test('a new photo: one run, which leaves the photo that waits', async () => {
    const first = await enqueueProfilePhoto(PICKED);
    await settle();
    const second = await enqueueProfilePhoto(PICKED);
    await last().fail('offline');
    // The first photo has just failed and is not due, so the run for the new photo passes over it.
    expect(uploads.map(({ localUri }) => localUri)).toEqual([first.localUri, second.localUri]);
  });

  test('a new photo and a forced call: still one run, and forced', async () => {
    await enqueueProfilePhoto(PICKED);
    await settle();
    retry(true);
    await enqueueProfilePhoto(PICKED);
    await last().fail('offline');
    // The first try makes one, and the forced run adds both photos. A count of 2 would mean that
    // the new photo's unforced call had displaced the forced one.
    expect(uploads).toHaveLength(3);
  });
});

test('three at a time; a new member finds neither the photos nor anyone uploading them', async () => {
  await enqueueProfilePhoto(PICKED);
  await settle();
  for (let more = 0; more < 5; more += 1) await enqueueProfilePhoto(PICKED);
  await last().succeed(1);
  // The first upload ran alone. Its end starts a run over the five others, of which three begin,
  // giving 1 + 3 = 4.
  expect(uploads).toHaveLength(4);
  await last().succeed(2);
  // One place has become free and one more photo takes it, so the sixth still waits.
  expect(uploads).toHaveLength(5);

  await signIn('farai@livoza.example');
  expect(getProfilePhotoQueueSnapshot()).toEqual([]);
  heard = [];
  // This upload belongs to the member who left. Its end frees a place, but must neither start the
  // sixth photo nor be heard by the new member.
  await uploads[1]?.fail('The signed-in account changed. Please try again.');
  expect(uploads).toHaveLength(5);
  expect(heard).toEqual([]);

  await signIn('rudo@livoza.example');
  // All six are there again, including the two finished ones, since no profile has taken those
  // over.
  expect(getProfilePhotoQueueSnapshot()).toHaveLength(6);
});

test('a photo removed while it uploads: what its late end made is deleted', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await settle();
  await removeQueuedProfilePhoto(localUri);
  expect(files.exists(localUri)).toBe(false);
  jest.mocked(deleteMyPhoto).mockResolvedValue();
  heard = [];
  // The entry is gone, so a late progress report must not be heard nor bring it back.
  last().progress(80);
  await last().succeed(9);
  // The service has made photo 9 although the member had withdrawn it, so the queue deletes it
  // there as well.
  expect([heard, jest.mocked(deleteMyPhoto).mock.calls]).toEqual([['withdrawn', 'deleted'], [[9]]]);
  expect(rows()).toEqual([]);
});

test('a photo removed at the very moment at which its upload ends is not taken for a good one', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await settle();
  jest.mocked(deleteMyPhoto).mockResolvedValue();
  heard = [];
  // The upload has its result, but the queue has not yet acted on it when the removal begins.
  // Awaiting this line first would test an ordinary removal of a finished photo.
  const ended = last().succeed(9);
  await removeQueuedProfilePhoto(localUri);
  await ended;
  expect(heard).toEqual(['removed', 'withdrawn', 'deleted']);
});

test('a screen that takes the photo over at once does not make it look removed to the next listener', async () => {
  // The usual listener is taken off and put on again behind the screen, because the order of
  // listeners is what counts here.
  unsubscribe();
  const stopScreen = subscribeProfilePhotoQueue((event) => {
    const uploaded = event.type === 'status_changed' && event.item.remoteUrl;
    if (uploaded) void completeUploadedProfilePhoto(event.item.localUri);
  });
  unsubscribe = subscribeProfilePhotoQueue((event) => heard.push(event.type));
  await enqueueProfilePhoto(PICKED);
  await settle();
  await last().succeed(3);
  stopScreen();
  // The screen completes the photo from within its own listener. The second listener must still
  // hear "uploaded" before "removed", or it would take the photo for one that the member withdrew.
  expect(heard).toEqual(['queued', 'status_changed', 'status_changed', 'uploaded', 'removed']);
});

test('removing an uploaded photo deletes it on the service, or keeps everything', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await settle();
  await last().succeed(4);
  // Without a stored id the photo has to be found in the member's list by its address, which
  // yields 4.
  openDatabase('livoza_profile_photo_queue.db').run('UPDATE queued_profile_photos SET photo_id = NULL');
  jest.mocked(fetchMyPhotos).mockResolvedValue([{ id: 4, url: 'https://media/4.jpg' } as never]);
  jest.mocked(deleteMyPhoto).mockRejectedValueOnce(new Error('Photo delete failed'));
  // The service refuses, so entry and file both stay and the member can try the removal again.
  await expect(removeQueuedProfilePhoto(localUri)).rejects.toThrow('Photo delete failed');
  expect(getProfilePhotoQueueSnapshot()).toHaveLength(1);
  expect(files.exists(localUri)).toBe(true);

  // A photo that the service no longer knows counts as deleted, so this removal goes through.
  jest.mocked(deleteMyPhoto).mockRejectedValueOnce(new Error('Photo not found'));
  const events: unknown[] = [];
  const stop = subscribeProfilePhotoQueue((event) => events.push(event));
  await removeQueuedProfilePhoto(localUri);
  stop();
  expect(events).toEqual([{ type: 'removed', localUri, deletedPhotoId: 4 }]);
  expect(deleteMyPhoto).toHaveBeenLastCalledWith(4);
});

test('an upload without an answer keeps its name until one comes, also over a restart', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await settle();
  expect(last().unsettled).toBeNull();
  // From here the service may have made a photo of upload 31 without its answer arriving. The
  // number is stored so the next try can ask about it before sending the file again.
  last().askFor(31);
  await last().fail('Cannot upload photo right now.');
  await restart();
  const retry = async () => {
    void retryQueuedProfilePhotos({ force: true });
    await settle();
  };
  await retry();
  expect(last()).toMatchObject({ localUri, unsettled: 31 });
  // An answer has come, so the number is forgotten and the try after this one starts afresh.
  last().askFor(null);
  await last().fail('Signed upload failed: HTTP 500');
  await retry();
  expect(last().unsettled).toBeNull();
});

test('a removed photo that may be in the profile unseen is deleted there, when that can be done', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await settle();
  last().askFor(31);
  await last().fail('Cannot upload photo right now.');
  // The removal needs to know which photo came of upload 31, and the service can't be reached. The
  // member's removal still succeeds.
  jest.mocked(finalizeMyPhotoUpload).mockRejectedValueOnce(new UnsettledUploadError('offline'));
  await removeQueuedProfilePhoto(localUri);
  await settle();
  // The photo has vanished from the snapshot, but its row stays as a reminder of what is still to
  // be deleted on the service.
  expect([getProfilePhotoQueueSnapshot(), rows().length]).toEqual([[], 1]);
  jest.mocked(finalizeMyPhotoUpload).mockResolvedValueOnce({ id: 12, url: 'https://media/12.jpg' });
  jest.mocked(deleteMyPhoto).mockResolvedValueOnce();
  // A later run asks again, learns that upload 31 became photo 12, deletes it and only then gives
  // up the row.
  await retryQueuedProfilePhotos({ force: true });
  expect(deleteMyPhoto).toHaveBeenCalledWith(12);
  expect(rows()).toEqual([]);
});

test('after "Log out" no further photo is begun', async () => {
  await enqueueProfilePhoto(PICKED);
  await settle();
  await enqueueProfilePhoto(PICKED);
  authSessionTracker.invalidate();
  // A late request of the sign-out names the leaving member once more.
  authSessionTracker.capture('rudo@livoza.example');
  await last().succeed(1);
  // The first upload may end, but the second photo must not go out for a member who has left.
  expect(uploads).toHaveLength(1);
});

test("the next member's photos do not wait for the last one's transfer, nor hear of its end", async () => {
  await enqueueProfilePhoto(PICKED);
  await settle();
  await signIn('farai@livoza.example');
  await enqueueProfilePhoto(PICKED);
  await settle();
  // Both uploads are open at the same time, each under its own account.
  expect(uploads.map(({ account }) => account)).toEqual(['rudo@livoza.example', 'farai@livoza.example']);
  heard = [];
  await uploads[0]?.succeed(1);
  expect(heard).toEqual([]);
});

test('an upload under way during a change of the account key ends under the new one', async () => {
  const { localUri } = await enqueueProfilePhoto(PICKED);
  await settle();
  // No `invalidate` here: the session goes on and only its key changes, as when a member takes
  // another address.
  authSessionTracker.recordSessionSave('rudo.m@livoza.example');
  rekeyProfilePhotoQueueOwner('rudo@livoza.example', 'rudo.m@livoza.example');
  void retryQueuedProfilePhotos({ force: true });
  await settle();
  // The upload begun under the old key still counts as under way, so a forced run does not send
  // the file twice.
  expect(uploads).toHaveLength(1);
  await last().succeed(5);
  expect(getProfilePhotoQueueSnapshot()).toMatchObject([{ localUri, photoId: 5 }]);
});

test('photos that were uploaded while no screen showed them are cleared away at the next start', async () => {
  const taken = await enqueueProfilePhoto(PICKED);
  await settle();
  await last().succeed(1);
  const stillListed = await enqueueProfilePhoto(PICKED);
  await settle();
  await last().succeed(2);
  await restart();
  heard = [];
  // The profile already shows the first photo by its remote address, so that copy has done its
  // work. It still names the second by its local file, so that entry has to stay until the address
  // is passed on.
  await adoptProfilePhotoQueueForOwner('rudo@livoza.example', ['https://media/1.jpg', stillListed.localUri]);
  expect(getProfilePhotoQueueSnapshot()).toMatchObject([{ localUri: stillListed.localUri }]);
  expect(files.exists(taken.localUri)).toBe(false);
  // The profile puts the second one's address in its file's place.
  expect(heard).toEqual(['removed', 'uploaded']);
});

test('a sign-out also deletes a file whose row was never written', async () => {
  // Such a file is left when the app ends between copying and writing the row, so clearing has to
  // go by the directory and not only by the table.
  await writeFile('file:///documents/profile-photo-queue/1_abc.jpg', new Blob(['photo']));
  await clearProfilePhotoQueue();
  expect(files.list('file:///documents/profile-photo-queue/')).toEqual([]);
});

test('nobody signed in, or no room on the phone: the reason is told and nothing is left behind', async () => {
  steering.failures.fileWrites = true;
  await expect(enqueueProfilePhoto(PICKED)).rejects.toThrow('No space left on device.');
  steering.failures.fileWrites = false;
  // The member leaves while the photo is being copied. The finished copy then has no owner and
  // must go, which the empty directory below confirms.
  const copying = enqueueProfilePhoto(PICKED);
  authSessionTracker.invalidate();
  await expect(copying).rejects.toThrow('Please sign in again to add photos.');
  await expect(enqueueProfilePhoto(PICKED)).rejects.toThrow('Please sign in again to add photos.');
  expect(rows()).toEqual([]);
  expect(files.list('file:///documents/profile-photo-queue/')).toEqual([]);
});

test('photos follow a member whose account key changes, and those of an earlier version find their owner once', async () => {
  await enqueueProfilePhoto(PICKED);
  await enqueueProfilePhoto(PICKED);
  // The old key differs in its capital letter from the one that the photos were queued under, and
  // they must be found all the same.
  rekeyProfilePhotoQueueOwner('Rudo@livoza.example', 'rudo.m@livoza.example');
  expect(getProfilePhotoQueueSnapshot()).toEqual([]);
  await signIn('rudo.m@livoza.example');
  expect(getProfilePhotoQueueSnapshot()).toHaveLength(2);

  // Rows without an owner stand for photos queued before owners were recorded.
  openDatabase('livoza_profile_photo_queue.db').run('UPDATE queued_profile_photos SET owner_key = NULL');
  const lastSessionOwner = 'rudo.m@livoza.example';
  await signIn('farai@livoza.example');
  await adoptProfilePhotoQueueForOwner('rudo.m@livoza.example', [], { lastSessionOwner });
  // The last session was another member's, so these photos are not handed to the one who is signed
  // in now.
  await adoptProfilePhotoQueueForOwner('farai@livoza.example', [], { lastSessionOwner });
  expect(getProfilePhotoQueueSnapshot()).toEqual([]);
  await signIn('rudo.m@livoza.example');
  await adoptProfilePhotoQueueForOwner('rudo.m@livoza.example', [], { lastSessionOwner });
  // By now the last session's owner is no longer enough to claim them, even for that very member.
  expect(getProfilePhotoQueueSnapshot()).toEqual([]);
  const [first] = rows() as { local_uri: string }[];
  // A profile that lists a photo's local file proves whose it is. It wins that one photo only; the
  // second row stays without an owner.
  await adoptProfilePhotoQueueForOwner('rudo.m@livoza.example', [first?.local_uri ?? '']);
  expect(getProfilePhotoQueueSnapshot()).toMatchObject([{ localUri: first?.local_uri }]);
});
