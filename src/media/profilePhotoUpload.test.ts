import { files, loadBrowserFiles, writeFile } from '../device/files';
import {
  cancelMyPhotoUpload,
  createMyPhotoUpload,
  finalizeMyPhotoUpload,
  uploadMyPhoto,
} from '../services/api/photoApi';
import { UnsettledUploadError } from '../services/requests/apiErrors';
import { compressProfileImage } from './imageOptimiser';
import { uploadProfilePhotoNow } from './profilePhotoUpload';
import { uploadFileToSignedUrl } from './signedUpload';
import { isPermanentProfilePhotoUploadError } from './uploadFailures';

jest.mock('../services/api/photoApi');
jest.mock('./signedUpload');
jest.mock('./imageOptimiser', () => ({
  ...jest.requireActual('./imageOptimiser'),
  compressProfileImage: jest.fn(),
}));

const PHOTO = 'file:///documents/profile-photo-queue/1.jpg';
const PREPARED = { uri: 'file:///cache/made/1.jpg', mimeType: 'image/jpeg' };

let progress: string[] = [];
const upload = (options = {}) =>
  uploadProfilePhotoNow(PHOTO, 'image/png', {
    accountScope: 'rudo@livoza.example',
    onProgress: (step) => progress.push(`${step.phase} ${step.progress}`),
    ...options,
  });

beforeEach(async () => {
  progress = [];
  jest.resetAllMocks();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await loadBrowserFiles();
  await writeFile(PHOTO, new Blob(['original']));
  await writeFile(PREPARED.uri, new Blob(['prepared']));
  jest.mocked(compressProfileImage).mockResolvedValue(PREPARED);
  jest.mocked(createMyPhotoUpload).mockResolvedValue({ upload_id: 5, upload_url: 'https://storage/5' });
  jest.mocked(finalizeMyPhotoUpload).mockResolvedValue({ id: 9, url: 'https://media/9.jpg' });
  jest.mocked(cancelMyPhotoUpload).mockResolvedValue();
  jest.mocked(uploadFileToSignedUrl).mockImplementation(async (_url, _uri, _type, onProgress) => {
    for (const share of [0, 0.5, 0.501, 1]) onProgress?.(share);
  });
});

test('a photo goes through a signed session, and its steps are told once each', async () => {
  expect(await upload({ replacesPhotoId: 3 })).toEqual({ id: 9, url: 'https://media/9.jpg' });
  expect(createMyPhotoUpload).toHaveBeenCalledWith('image/jpeg', 3, 'rudo@livoza.example');
  expect(uploadFileToSignedUrl).toHaveBeenCalledWith(
    'https://storage/5',
    PREPARED.uri,
    'image/jpeg',
    expect.anything(),
  );
  expect(finalizeMyPhotoUpload).toHaveBeenCalledWith(5, 3, 'rudo@livoza.example', undefined);
  const uploading = ['uploading 22', 'uploading 56', 'uploading 90'];
  expect(progress).toEqual(['preparing 3', 'preparing 18', ...uploading, 'finalizing 92', 'finalizing 100']);
  expect([files.exists(PHOTO), files.exists(PREPARED.uri)]).toEqual([true, false]);
});

test('a session that comes to nothing is cancelled, and the first failure is the one told', async () => {
  jest.mocked(finalizeMyPhotoUpload).mockRejectedValue(new Error('Photo upload failed.'));
  jest.mocked(cancelMyPhotoUpload).mockRejectedValue(new Error('cleanup failed'));
  await expect(upload()).rejects.toThrow('Photo upload failed.');
  expect(cancelMyPhotoUpload).toHaveBeenCalledWith(5);
  expect(uploadMyPhoto).not.toHaveBeenCalled();
});

describe('the answer to the last step is lost', () => {
  const lost = new UnsettledUploadError('Cannot upload photo right now.');
  const told: (number | null)[] = [];
  const onUnsettledUpload = (id: number | null) => told.push(id);

  beforeEach(() => {
    told.length = 0;
  });

  test('the upload stays open, and its name is told before the question', async () => {
    jest.mocked(finalizeMyPhotoUpload).mockImplementation(async () => {
      expect(told).toEqual([5]);
      throw lost;
    });
    await expect(upload({ onUnsettledUpload })).rejects.toBe(lost);
    expect(told).toEqual([5]);
    expect(cancelMyPhotoUpload).not.toHaveBeenCalled();
  });

  test.each([
    { name: 'the photo was made: nothing is sent', ends: [{ id: 8, url: 'https://media/8.jpg' }], asked: [4], sent: 0 },
    { name: 'still no answer: nothing is sent', ends: [lost], asked: [4], sent: 0 },
    {
      name: 'it was not made',
      ends: [new Error('Not found'), { id: 9, url: 'https://media/9.jpg' }],
      asked: [4, 5],
      sent: 1,
    },
  ])('the next try asks for it first. $name', async ({ ends, asked, sent }) => {
    const finalize = jest.mocked(finalizeMyPhotoUpload);
    for (const end of ends) {
      if (end instanceof Error) finalize.mockRejectedValueOnce(end);
      else finalize.mockResolvedValueOnce(end);
    }
    const outcome = await upload({ unsettledUploadId: 4, onUnsettledUpload }).catch((error: unknown) => error);
    expect(outcome).toEqual(ends.at(-1));
    expect(finalize.mock.calls.map(([id]) => id)).toEqual(asked);
    expect(uploadFileToSignedUrl).toHaveBeenCalledTimes(sent);
  });
});

test.each([
  { failure: 'Failed to create upload session', options: {}, throughService: true },
  { failure: 'Failed to create upload session', options: { replacesPhotoId: 3 }, throughService: false },
  { failure: 'Photo limit reached', options: {}, throughService: false },
  { failure: '', options: {}, throughService: false },
])(
  'no session ("$failure", $options): through the service: $throughService',
  async ({ failure, options, throughService }) => {
    jest.mocked(createMyPhotoUpload).mockRejectedValue(new Error(failure));
    jest.mocked(uploadMyPhoto).mockResolvedValue({ id: 8, url: 'https://media/8.jpg' });
    if (throughService) {
      expect(await upload(options)).toEqual({ id: 8, url: 'https://media/8.jpg' });
      expect(progress.slice(1)).toEqual(['preparing 18', 'uploading 45', 'finalizing 100']);
    } else {
      await expect(upload(options)).rejects.toThrow(failure);
      expect(uploadMyPhoto).not.toHaveBeenCalled();
    }
  },
);

test('only failures that would come back end the tries', () => {
  const texts = [
    'Photo limit reached',
    'Cannot prepare image right now. Please choose a different photo and try again.',
  ];
  for (const text of texts) expect(isPermanentProfilePhotoUploadError(new Error(text))).toBe(true);
  for (const text of ['', 'Signed upload failed: HTTP 403', 'The request timed out.']) {
    expect(isPermanentProfilePhotoUploadError(new Error(text))).toBe(false);
  }
});
