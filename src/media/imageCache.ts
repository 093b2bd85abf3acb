import { discardFile } from '../device/discardFile';
import { DownloadRefusal } from '../device/downloadRefusal';
import { files } from '../device/files';
import { createTable, localStore, putRows, quietly, type Table } from '../device/localStore';
import { deleteDatabase } from '../device/sqlite';
import type { Database } from '../device/sqliteTypes';
import { inTurn } from '../services/inTurn';
import { getErrorMessage } from '../services/requests/errorText';
import { stringHash } from '../services/session/sessionKeys';
import {
  clearTerminalMissingImageUrl,
  isConfirmedMissingImageStatus,
  isRemoteImageUri,
  isTerminalMissingImageUrl,
  markTerminalMissingImageUrl,
} from './missingUrls';
import { downloadWatched } from './watchedDownload';

export const CACHE_LIFETIME_MS = 7 * 24 * 60 * 60 * 1000;
const MIB = 1024 * 1024;
const EVICTION_STARTS_ABOVE_BYTES = 100 * MIB;
const EVICTION_STOPS_AT_BYTES = 80 * MIB;
const DEFAULT_PREFETCH_WORKERS = 2;
const MAX_PREFETCH_WORKERS = 4;

export const IMAGE_FOLDER = `${files.directories.cache}livoza_images/`;

export interface ImageCacheRow {
  url_hash: string;
  local_path: string;
  remote_url: string;
  cached_at: number;
  last_accessed: number;
  size: number;
  /** No validator is stored: a photo's address never gets another photo. */
  etag: null;
}

const ENTRIES: Table<keyof ImageCacheRow> = {
  name: 'image_cache_entries',
  columns: {
    url_hash: 'TEXT PRIMARY KEY',
    local_path: 'TEXT NOT NULL',
    remote_url: 'TEXT NOT NULL',
    cached_at: 'INTEGER NOT NULL',
    last_accessed: 'INTEGER NOT NULL',
    size: 'INTEGER NOT NULL DEFAULT 0',
    etag: 'TEXT',
  },
};

const INDEX_FILE = 'livoza_image_cache.db';

export const openImageIndex = localStore(INDEX_FILE, (database) => {
  // Every image shown writes its access time: that must not wait for the disk, and a lost one costs nothing.
  database.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL');
  createTable(database, ENTRIES);
  database.exec('CREATE INDEX IF NOT EXISTS idx_image_cache_last_accessed ON image_cache_entries (last_accessed)');
});

const FILE_EXTENSIONS = ['jpg', 'png', 'webp', 'gif'];

/** Kept: each image that shows asks for its name several times, and finding it takes as long as drawing a text. */
const fileNames = new Map<string, string>();
const MOST_FILE_NAMES = 1_000;

/** Names the file of an address and its entry. Two addresses can share it: always compare the address as well. */
export function hashUrl(url: string): string {
  const known = fileNames.get(url);
  if (known) return known;
  const name = `${stringHash(url)}.${extensionOf(url)}`;
  // Whoever browses for days would fill the memory with addresses that never show again.
  if (fileNames.size >= MOST_FILE_NAMES) fileNames.clear();
  fileNames.set(url, name);
  return name;
}

/** Read by a pattern: the phone's own reader of addresses takes a hundred times as long, for each row of a list. */
function extensionOf(url: string): string {
  const [, path = ''] = /^https?:\/\/[^/?#]+([^?#]*)/i.exec(url) ?? [];
  const fileName = path.split('/').findLast((segment) => segment !== '') ?? '';
  const ending = (fileName.split('.').at(-1) ?? '').toLowerCase().replace(/[^a-z0-9]/g, '');
  return FILE_EXTENSIONS.includes(ending) ? ending : 'jpg';
}

const isHttpUrl = (url: unknown): url is string => typeof url === 'string' && url.startsWith('http');

/** Entries read or written since the start: a list asks again for each row that comes back into view. */
const knownEntries = new Map<string, ImageCacheRow>();

function readEntry(url: string): ImageCacheRow | null {
  const key = hashUrl(url);
  const known = knownEntries.get(key);
  if (known) return known;
  const entry = openImageIndex().first<ImageCacheRow>('SELECT * FROM image_cache_entries WHERE url_hash = ?', [key]);
  if (entry) knownEntries.set(key, entry);
  return entry;
}

function freshEntry(url: string): ImageCacheRow | null {
  const entry = quietly(() => readEntry(url));
  return entry?.remote_url === url && Date.now() - entry.cached_at <= CACHE_LIFETIME_MS ? entry : null;
}

/** Answers before the first draw, so that a cached image shows without a flash. Its file may have been removed. */
export const getCachedImagePathSync = (url: string): string | null =>
  isHttpUrl(url) ? (freshEntry(url)?.local_path ?? null) : null;

/** Whether a file that can't be drawn is a copy, so that the image may still be had from its address. */
export const shouldRetryRemoteAfterCachedSourceError = (uri: string, shownSource: string): boolean =>
  isRemoteImageUri(uri) && /^file:\/\//i.test(shownSource);

interface CachedImageOptions {
  /** Skips addresses that are known to be missing, and keeps that knowledge up to date. */
  trackTerminalMissingUrl?: boolean;
}

interface Job {
  tracksMissing: boolean;
  path: Promise<string>;
}

const jobs = new Map<string, Job>();

interface WarmingUp {
  /** What it has yet to ask for. */
  waiting: Set<string>;
  tracksMissing: boolean;
}

const warmingUp = new Set<WarmingUp>();

/** Whoever shows an image that is to be fetched ahead asks in its place: a failure must not cost a second download. */
function takeFromWarmingUp(url: string, job: Job): void {
  for (const { waiting, tracksMissing } of warmingUp) if (waiting.delete(url)) job.tracksMissing ||= tracksMissing;
}

/** Whether the image is being downloaded, or will be in a moment: whoever shows it needn't load it a second time. */
export const isImageOnItsWay = (url: string): boolean =>
  jobs.has(jobKey(url, false)) || [...warmingUp].some(({ waiting }) => waiting.has(url));

const jobKey = (url: string, force: boolean) => `${url}::${force ? 'force' : 'normal'}`;

/** What was on its way during one belongs to an account that is no more. */
let clearings = 0;

/** The image's file, downloaded where needed; the address itself when there can be no file. Never rejects. */
export async function getCachedImage(
  url: string,
  force = false,
  { trackTerminalMissingUrl = false }: CachedImageOptions = {},
): Promise<string> {
  if (!isHttpUrl(url)) return url;
  if (trackTerminalMissingUrl && isTerminalMissingImageUrl(url)) return url;
  const key = jobKey(url, force);
  const running = jobs.get(key);
  if (running) {
    running.tracksMissing ||= trackTerminalMissingUrl;
    return running.path;
  }
  const job: Job = { tracksMissing: trackTerminalMissingUrl, path: Promise.resolve(url) };
  jobs.set(key, job);
  takeFromWarmingUp(url, job);
  // Jobs of one cache key write the same files.
  job.path = inTurn(hashUrl(url), () => cachedOrDownloaded(url, force, job))
    .catch(() => url)
    .finally(() => jobs.delete(key));
  return job.path;
}

async function cachedOrDownloaded(url: string, force: boolean, job: Job): Promise<string> {
  const entry = force ? null : freshEntry(url);
  if (entry && files.exists(entry.local_path)) {
    noteAccess(entry);
    return entry.local_path;
  }
  const path = IMAGE_FOLDER + hashUrl(url);
  const before = clearings;
  await download(url, path, job);
  try {
    if (clearings !== before) throw new Error('The cache was cleared meanwhile.');
    addEntryOrRebuild(url, path);
  } catch (error) {
    // Without its entry nothing would ever remove the file.
    discardFile(path);
    throw error;
  }
  return path;
}

function noteAccess({ url_hash }: ImageCacheRow): void {
  quietly(() =>
    openImageIndex().run('UPDATE image_cache_entries SET last_accessed = ? WHERE url_hash = ?', [Date.now(), url_hash]),
  );
}

/** An index that can't be read any more begins anew, or each image would be downloaded whenever it shows. */
function addEntryOrRebuild(url: string, path: string): void {
  try {
    addEntry(url, path);
  } catch (error) {
    if (!/malformed|not a database/i.test(getErrorMessage(error))) throw error;
    knownEntries.clear();
    deleteDatabase(INDEX_FILE);
    for (const uri of files.list(IMAGE_FOLDER)) if (uri !== path) discardFile(uri);
    addEntry(url, path);
  }
}

async function download(url: string, path: string, job: Job): Promise<void> {
  const unfinished = `${path}.tmp`;
  files.makeDirectory(IMAGE_FOLDER);
  discardFile(unfinished);
  try {
    await downloadWatched(url, unfinished);
    // An answer without a body is a 2xx too, but no image.
    if (files.size(unfinished) === 0) throw new Error('The image came empty.');
    if (job.tracksMissing) clearTerminalMissingImageUrl(url);
    await files.move(unfinished, path);
  } catch (error) {
    const missing = error instanceof DownloadRefusal && isConfirmedMissingImageStatus(error.status);
    if (job.tracksMissing && missing) markTerminalMissingImageUrl(url);
    discardFile(unfinished);
    throw error;
  }
}

/** Keeps a copy of the phone's own file, so that a photo just uploaded doesn't come back down. Never rejects. */
export async function keepUploadedImage(url: string, uri: string): Promise<void> {
  if (!isHttpUrl(url)) return;
  const path = IMAGE_FOLDER + hashUrl(url);
  const before = clearings;
  await inTurn(hashUrl(url), async () => {
    files.makeDirectory(IMAGE_FOLDER);
    try {
      await files.copy(uri, path);
      if (clearings !== before) throw new Error('The cache was cleared meanwhile.');
      addEntryOrRebuild(url, path);
    } catch (error) {
      discardFile(path);
      throw error;
    }
  }).catch(() => {});
}

/** Keeps an upload's image under its lasting address, once the service gives it. */
export async function moveCachedImage(from: string, to: string): Promise<void> {
  const path = getCachedImagePathSync(from);
  // A copy over itself would begin by deleting it.
  if (!path || hashUrl(to) === hashUrl(from)) return;
  await keepUploadedImage(to, path);
  await invalidateCachedImage(from);
}

function addEntry(url: string, path: string): void {
  const database = openImageIndex();
  const now = Date.now();
  const entry: ImageCacheRow = {
    url_hash: hashUrl(url),
    local_path: path,
    remote_url: url,
    cached_at: now,
    last_accessed: now,
    size: files.size(path) ?? 0,
    etag: null,
  };
  knownEntries.delete(entry.url_hash);
  database.transaction(() => {
    putRows(database, ENTRIES, [{ ...entry }]);
    evict(database);
  });
}

export const cachedBytes = (database: Database): number =>
  database.first<{ bytes: number }>('SELECT COALESCE(SUM(size), 0) AS bytes FROM image_cache_entries')?.bytes ?? 0;

function evict(database: Database): void {
  let total = cachedBytes(database);
  if (total <= EVICTION_STARTS_ABOVE_BYTES) return;
  for (const entry of database.all<ImageCacheRow>('SELECT * FROM image_cache_entries ORDER BY last_accessed')) {
    if (total <= EVICTION_STOPS_AT_BYTES) return;
    if (removeEntry(database, entry)) total -= entry.size;
  }
}

/** False when the file can't be deleted: its entry stays, for the next time. */
export function removeEntry(database: Database, entry: ImageCacheRow): boolean {
  knownEntries.delete(entry.url_hash);
  try {
    files.delete(entry.local_path);
  } catch {
    return false;
  }
  database.run('DELETE FROM image_cache_entries WHERE url_hash = ?', [entry.url_hash]);
  return true;
}

export async function clearImageCache(): Promise<void> {
  clearings += 1;
  for (const uri of files.list(IMAGE_FOLDER)) files.delete(uri);
  knownEntries.clear();
  openImageIndex().run('DELETE FROM image_cache_entries');
}

export async function invalidateCachedImage(url: string): Promise<void> {
  knownEntries.delete(hashUrl(url));
  // An entry that stays is only a copy; it goes when it is replaced or the cache is full.
  quietly(() => {
    const database = openImageIndex();
    const entry = database.first<ImageCacheRow>(
      'SELECT * FROM image_cache_entries WHERE url_hash = ? AND remote_url = ?',
      [hashUrl(url), url],
    );
    if (entry) removeEntry(database, entry);
  });
}

export interface PrefetchImagesOptions {
  /** How many addresses at most. */
  limit?: number;
  concurrency?: number;
  /** Asked before each download. */
  shouldContinue?: () => boolean;
  trackTerminalMissingUrls?: boolean;
}

/** Warms the cache in the order of the list. */
export async function prefetchImages(urls: readonly string[], options: PrefetchImagesOptions = {}): Promise<void> {
  const { limit = urls.length, concurrency = DEFAULT_PREFETCH_WORKERS, shouldContinue = () => true } = options;
  const trackTerminalMissingUrl = options.trackTerminalMissingUrls ?? false;
  const wanted = [...new Set(urls.filter(isHttpUrl))]
    .filter((url) => !trackTerminalMissingUrl || !isTerminalMissingImageUrl(url))
    .slice(0, Math.max(0, Math.floor(limit)));
  const waiting = new Set(wanted);

  const work = async () => {
    while (waiting.size > 0 && shouldContinue()) {
      const [url = ''] = waiting;
      waiting.delete(url);
      await getCachedImage(url, false, { trackTerminalMissingUrl });
    }
  };
  const workers = Math.min(MAX_PREFETCH_WORKERS, Math.max(1, Math.floor(concurrency)));
  const warming = { waiting, tracksMissing: trackTerminalMissingUrl };
  warmingUp.add(warming);
  try {
    await Promise.all(Array.from({ length: Math.min(workers, wanted.length) }, work));
  } finally {
    warmingUp.delete(warming);
  }
}
