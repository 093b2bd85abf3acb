/*
 * Keeps the app's files as blobs in a map, so that the synchronous calls can answer at once, and
 * mirrors them in IndexedDB so that they outlast a reload. `loadBrowserFiles` fills the map first.
 * A write goes to the database and then to the map, a delete the other way round. Object URLs for
 * display are made on demand and dropped when their file changes.
 */
import { readAllFromBrowser, writeToBrowser } from './browserDatabase';
import { DownloadRefusal } from './downloadRefusal';
import type { Files, FileUpload } from './fileTypes';
import { steering } from './steering';

/** Files in memory as handles, with their contents in IndexedDB. */
let contents = new Map<string, Blob>();
/**
 * An object URL holds on to its blob until it is revoked, so there is at most one for each file.
 */
const displayUris = new Map<string, string>();

const directories = { cache: 'file:///cache/', documents: 'file:///documents/' };

/** Must end before the app reads its first file. Called again, it reads what is stored as a restarted app would. */
export async function loadBrowserFiles(): Promise<void> {
  contents = new Map(await readAllFromBrowser<string, Blob>('files'));
}

function forgetDisplayUri(uri: string): void {
  const shown = displayUris.get(uri);
  if (shown) URL.revokeObjectURL(shown);
  displayUris.delete(uri);
}

export function readFile(uri: string): Blob {
  const blob = contents.get(uri);
  if (!blob) throw new Error(`There is no file ${uri}.`);
  return blob;
}

export async function writeFile(uri: string, blob: Blob): Promise<void> {
  // Lets `steering` play a full disk, before anything has changed.
  if (steering.failures.fileWrites) throw new Error('No space left on device.');
  // Stored first: if the database refuses, the map still has the old contents and the caller gets
  // the error.
  await writeToBrowser(['files'], (store) => store('files').put(blob, uri));
  // The known URL would go on showing the old blob.
  forgetDisplayUri(uri);
  contents.set(uri, blob);
}

/** A new file in the cache folder, as the phone's pickers and editors leave one. */
export async function writeCacheFile(folder: string, extension: string, blob: Blob): Promise<string> {
  const uri = `${directories.cache}${folder}/${crypto.randomUUID()}.${extension}`;
  await writeFile(uri, blob);
  return uri;
}

function deleteFile(uri: string): void {
  if (!contents.delete(uri)) return;
  forgetDisplayUri(uri);
  // `delete` gives no promise, so the database follows later. A write to the same address that
  // comes afterwards still wins, because overlapping transactions run in the order they were made.
  void writeToBrowser(['files'], (store) => store('files').delete(uri));
}

export const files: Files = {
  directories,
  makeDirectory: () => {},
  exists: (uri) => contents.has(uri),
  size: (uri) => contents.get(uri)?.size ?? null,
  list(directoryUri) {
    const prefix = directoryUri.endsWith('/') ? directoryUri : `${directoryUri}/`;
    return [...contents.keys()].filter((uri) => uri.startsWith(prefix) && !uri.slice(prefix.length).includes('/'));
  },
  // A negative start counts from the end, and a shorter blob is read whole.
  readEnd: async (uri, length) => new Uint8Array(await readFile(uri).slice(-length).arrayBuffer()),
  copy: async (from, to) => writeFile(to, readFile(from)),
  async move(from, to) {
    // Otherwise the delete below would remove the file that was just written.
    if (from === to) return;
    await writeFile(to, readFile(from));
    deleteFile(from);
  },
  delete: deleteFile,
  async download(url, to, { signal, onProgress }) {
    const response = await fetch(url, { signal });
    if (!response.ok) throw new DownloadRefusal(response.status);
    // Told once, when the answer begins; the body is read after it.
    onProgress();
    await writeFile(to, await response.blob());
  },
  // Being async turns the error for a missing file into a rejection.
  put: async (upload) => putFile(upload, readFile(upload.uri)),
  displayUri(uri) {
    const known = displayUris.get(uri);
    if (known) return known;
    const blob = contents.get(uri);
    // An address that isn't one of these files, such as a service's, is given back unchanged.
    if (!blob) return uri;
    const shown = URL.createObjectURL(blob);
    displayUris.set(uri, shown);
    return shown;
  },
};

/** An XMLHttpRequest, because a browser's fetch doesn't tell how much it has sent. */
function putFile(
  { url, headers, signal, onProgress }: FileUpload,
  body: Blob,
): Promise<{ status: number; body: string }> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const abort = () => request.abort();
    request.open('PUT', url);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.upload.onprogress = ({ loaded, total }) => onProgress?.({ bytesSent: loaded, totalBytes: total });
    request.onload = () => resolve({ status: request.status, body: request.responseText });
    request.onerror = () => reject(new Error('The upload got no answer.'));
    request.onabort = () => reject(new DOMException('The upload was cancelled.', 'AbortError'));
    // Comes after success, error and abort alike, so a signal that lives on doesn't keep the
    // finished request.
    request.onloadend = () => signal?.removeEventListener('abort', abort);
    // A signal that was aborted earlier sends no further event, so it has to be asked before
    // sending.
    if (signal?.aborted) {
      reject(new DOMException('The upload was cancelled.', 'AbortError'));
      return;
    }
    signal?.addEventListener('abort', abort);
    request.send(body);
  });
}
