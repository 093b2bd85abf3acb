/*
 * Carries out the `Files` calls with expo-file-system. Each call makes its own `File` or
 * `Directory` from the address, so nothing is remembered between calls. Transfers translate the
 * module's results and errors into the shared types.
 */
import { Directory, File, FileMode, Paths, UploadType } from 'expo-file-system';
import { DownloadRefusal } from './downloadRefusal';
import type { Files } from './fileTypes';

/**
 * Callers append names directly to these folders, so the slash has to be there exactly once.
 */
const withSlash = (uri: string): string => (uri.endsWith('/') ? uri : `${uri}/`);

export const files: Files = {
  directories: { cache: withSlash(Paths.cache.uri), documents: withSlash(Paths.document.uri) },
  makeDirectory: (uri) => new Directory(uri).create({ intermediates: true, idempotent: true }),
  exists: (uri) => new File(uri).exists,
  size(uri) {
    const file = new File(uri);
    return file.exists ? file.size : null;
  },
  list(directoryUri) {
    const directory = new Directory(directoryUri);
    if (!directory.exists) return [];
    // Subfolders are left out and not searched.
    return directory.list().flatMap((entry) => (entry instanceof File ? [entry.uri] : []));
  },
  async readEnd(uri, length) {
    const file = new File(uri);
    const handle = file.open(FileMode.ReadOnly);
    try {
      // Of 10 bytes with a `length` of 4, reading starts at 6. A file shorter than `length` would
      // give a negative offset, so it is read from 0.
      handle.offset = Math.max(0, file.size - length);
      return handle.readBytes(length);
    } finally {
      handle.close();
    }
  },
  async copy(from, to) {
    await new File(from).copy(new File(to), { overwrite: true });
  },
  async move(from, to) {
    await new File(from).move(new File(to), { overwrite: true });
  },
  delete(uri) {
    const file = new File(uri);
    if (file.exists) file.delete();
  },
  async download(url, to, options) {
    const target = new File(to);
    try {
      // Without a signal the module would copy the body on the one thread that every call of the app waits for.
      await File.downloadFileAsync(url, target, { idempotent: true, ...options });
    } catch (error) {
      // A download that broke off must not pass for a whole file. Whatever lay at this address
      // before is gone as well.
      if (target.exists) target.delete();
      // The module tells the status only in its text.
      const status = /response has status: (\d+)/.exec(String(error))?.[1];
      // A text with `response has status: 404` becomes a refusal with 404; an error without a
      // status, such as a lost connection, is passed on as it is.
      throw status ? new DownloadRefusal(Number(status)) : error;
    }
  },
  async put({ uri, url, headers, signal, onProgress }) {
    const { status, body } = await new File(uri).upload(url, {
      httpMethod: 'PUT',
      uploadType: UploadType.BINARY_CONTENT,
      headers: { ...headers },
      signal,
      onProgress,
    });
    return { status, body };
  },
  displayUri: (uri) => uri,
};
