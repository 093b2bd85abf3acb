import {
  countUsableProfilePhotoUrls,
  mergeProfilePhotoUrls,
  normalizeStoredProfilePhotoUrls,
  type ProfilePhotoQueueItem,
} from './photoReferences';

const item = (localUri: string, change: Partial<ProfilePhotoQueueItem> = {}) =>
  ({ localUri, status: 'queued', remoteUrl: null, ...change }) as ProfilePhotoQueueItem;

const [a, b, c] = ['https://m/a', 'https://m/b', 'https://m/c'];
const file = 'file:///queue/1.jpg';

test('a stored list keeps six photos at most, each once', () => {
  const stored = [a, null, ' https://m/a ', 'http://m/b', file, 7, '', 'CONTENT://media/1'];
  expect(normalizeStoredProfilePhotoUrls(stored)).toEqual([a, file, 'CONTENT://media/1']);
  const seven = [1, 2, 3, 4, 5, 6, 7].map((number) => `https://m/${number}`);
  expect(normalizeStoredProfilePhotoUrls(seven)).toEqual(seven.slice(0, 6));
});

test.each([
  {
    name: "the member's order stays, gone photos go, new ones follow",
    server: [a, b, c],
    local: [c, 'https://m/gone', file],
    merged: [c, file, a, b],
  },
  { name: 'no photo on the service: only the waiting ones', server: [], local: [a, file], merged: [file] },
  {
    name: 'an uploaded photo that waits for its place is listed once',
    server: [b, a],
    local: [file, b],
    uploaded: a,
    merged: [file, b],
  },
  { name: 'also when the hosted one came first', server: [a, b], local: [a, file], uploaded: a, merged: [file, b] },
  { name: 'uploaded, and since deleted on the service', server: [b], local: [file], uploaded: a, merged: [file, b] },
])('merging: $name', ({ server, local, uploaded, merged }) => {
  expect(mergeProfilePhotoUrls(server, local, uploaded ? [item(file, { remoteUrl: uploaded })] : [])).toEqual(merged);
});

test('a photo that the service refused is no usable photo', () => {
  const failed = item('file:///queue/2.jpg', { status: 'failed' });
  expect(countUsableProfilePhotoUrls([a, file, failed.localUri, 'http://m/b'], [failed])).toBe(2);
});
