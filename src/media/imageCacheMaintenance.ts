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

/** Deletes all images, with those that the image view keeps in files of its own, once an account is no more. */
export async function forgetAllImages(): Promise<void> {
  await Promise.all([clearImageCache(), Image.clearDiskCache()]);
}

/** The size of all cached images in MiB, to two decimals. */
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
