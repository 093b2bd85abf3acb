import { Image } from 'expo-image';
import { files } from '../device/files';
import {
  CACHE_LIFETIME_MS,
  cachedBytes,
  IMAGE_FOLDER,
  type ImageCacheRow,
  invalidateCachedImage,
  openImageIndex,
  removeEntry,
} from './imageCache';

export async function invalidateUserProfileCache(urls: readonly string[]): Promise<void> {
  await Promise.all(urls.map(invalidateCachedImage));
}

/** In MiB, to two decimals. */
export const getCacheSize = (): number => Math.round((cachedBytes(openImageIndex()) / 1024 / 1024) * 100) / 100;

export const getCachedImageCount = (): number =>
  openImageIndex().first<{ count: number }>('SELECT COUNT(*) AS count FROM image_cache_entries')?.count ?? 0;

/** Gives how many images were removed. */
export async function cleanExpiredCache(): Promise<number> {
  const database = openImageIndex();
  return database.transaction(
    () =>
      database
        .all<ImageCacheRow>('SELECT * FROM image_cache_entries WHERE cached_at < ?', [Date.now() - CACHE_LIFETIME_MS])
        .filter((entry) => removeEntry(database, entry)).length,
  );
}

export async function clearImageCache(): Promise<void> {
  for (const uri of files.list(IMAGE_FOLDER)) files.delete(uri);
  openImageIndex().run('DELETE FROM image_cache_entries');
}

/** Has the image view load them into its own cache. */
export const prefetchImagesNative = (urls: readonly string[]): Promise<boolean> =>
  Image.prefetch(urls.filter((url) => url.startsWith('http')));
