import { Image } from 'expo-image';
import {
  CACHE_LIFETIME_MS,
  cachedBytes,
  clearImageCache,
  type ImageCacheRow,
  invalidateCachedImage,
  openImageIndex,
  removeEntry,
} from './imageCache';

export async function invalidateUserProfileCache(urls: readonly string[]): Promise<void> {
  await Promise.all(urls.map(invalidateCachedImage));
}

/** For an account that is no more. What the image view showed straight from its address, it has kept in files of its own. */
export async function forgetAllImages(): Promise<void> {
  await Promise.all([clearImageCache(), Image.clearDiskCache()]);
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

/** Has the image view load them into its own cache. */
export const prefetchImagesNative = (urls: readonly string[]): Promise<boolean> =>
  Image.prefetch(urls.filter((url) => url.startsWith('http')));
