import { cancelChatImageUpload, createChatImageUpload, uploadChatImageFile } from '../services/api/messagesApi';
import { getChatImageUploadResumeInfo, uploadChatImage } from './chatImageUpload';
import { compressChatImage } from './imageOptimiser';
import { uploadFileToSignedUrl } from './signedUpload';

jest.mock('../services/api/messagesApi');
jest.mock('./signedUpload');
jest.mock('./imageOptimiser');

const IMAGE = 'file:///cache/1.jpg';
const EARLIER = { uploadId: 4, uploadUrl: 'https://storage/4' };
const earlier = { kind: 'session', ...EARLIER };
const fresh = { kind: 'session', uploadId: 5, uploadUrl: 'https://storage/5' };

/** How the transfers end, one after the other; null: stored. */
const transfersEnd = (...failures: (string | null)[]) =>
  jest.mocked(uploadFileToSignedUrl).mockImplementation(async () => {
    const failure = failures.shift();
    if (failure) throw new Error(failure);
  });

beforeEach(() => {
  jest.resetAllMocks();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  jest.mocked(compressChatImage).mockImplementation(async (uri, mimeType) => ({ uri, mimeType }));
  jest.mocked(createChatImageUpload).mockResolvedValue({ upload_id: 5, upload_url: 'https://storage/5' });
  jest.mocked(cancelChatImageUpload).mockResolvedValue();
});

test.each([
  { name: 'a new image', resume: null, ends: [null], result: fresh },
  { name: 'it may have arrived: the message will tell', resume: null, ends: ['Photo upload timed out'], result: fresh },
  {
    name: 'the transfer broke off, perhaps after its last byte',
    resume: null,
    ends: ['Photo upload was interrupted. Keep the app open and Livoza will retry automatically.'],
    result: fresh,
  },
  { name: 'a second try into the same session', resume: EARLIER, ends: [null], result: earlier },
  {
    name: 'the first try had arrived after all',
    resume: EARLIER,
    ends: ['Signed upload failed: Duplicate'],
    result: earlier,
  },
  {
    name: 'the earlier address is no longer valid',
    resume: EARLIER,
    ends: ['Signed upload failed: HTTP 403', null],
    result: fresh,
  },
  { name: 'half a session is none', resume: { uploadId: 4, uploadUrl: null }, ends: [null], result: fresh },
])('$name', async ({ resume, ends, result }) => {
  transfersEnd(...ends);
  expect(await uploadChatImage(IMAGE, 'image/png', resume)).toEqual(result);
  expect(cancelChatImageUpload).toHaveBeenCalledTimes(ends.length - 1);
});

test.each([
  { name: 'a new session', resume: null, session: { uploadId: 5, uploadUrl: 'https://storage/5' } },
  { name: 'an earlier one', resume: EARLIER, session: EARLIER },
])('a failure names the session for the next try: $name', async ({ resume, session }) => {
  transfersEnd('Signed upload failed: HTTP 500');
  const failure = await uploadChatImage(IMAGE, 'image/png', resume).catch((error: unknown) => error);
  expect(getChatImageUploadResumeInfo(failure)).toEqual(session);
});

test('an invalid session that cannot be cleared away is kept for the next try', async () => {
  transfersEnd('Signed upload failed: HTTP 403');
  jest.mocked(cancelChatImageUpload).mockRejectedValue(new Error('Image upload cleanup failed'));
  const failure = await uploadChatImage(IMAGE, 'image/png', EARLIER).catch((error: unknown) => error);
  expect(failure).toMatchObject({ message: 'Image upload cleanup failed', ...EARLIER });
  expect(createChatImageUpload).not.toHaveBeenCalled();
});

test('without a storage the service takes the image; a refusal stays a refusal', async () => {
  jest.mocked(createChatImageUpload).mockRejectedValueOnce(new Error('Failed to create upload session'));
  jest.mocked(uploadChatImageFile).mockResolvedValue({ url: 'https://media/chat.jpg' });
  expect(await uploadChatImage(IMAGE)).toEqual({ kind: 'url', url: 'https://media/chat.jpg' });
  jest.mocked(createChatImageUpload).mockRejectedValueOnce(new Error('Conversation ended'));
  const failure = await uploadChatImage(IMAGE).catch((error: unknown) => error);
  expect(failure).toMatchObject({ message: 'Conversation ended' });
  expect(getChatImageUploadResumeInfo(failure)).toBeNull();
});
