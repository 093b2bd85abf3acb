import { Image, type ImageProps } from 'expo-image';
import { useEffect, useRef, useState } from 'react';
import { Image as BasicImage, type ImageStyle, type StyleProp } from 'react-native';
import { files } from '../device/files';
import {
  getCachedImage,
  getCachedImagePathSync,
  invalidateCachedImage,
  isImageOnItsWay,
  shouldRetryRemoteAfterCachedSourceError,
} from './imageCache';
import { isRemoteImageUri, isTerminalMissingImageUrl } from './missingUrls';

export interface CachedImageProps extends Omit<ImageProps, 'source' | 'src' | 'onError' | 'onLoadEnd'> {
  /** An http(s) address, or a file of the phone, which is shown as it is. */
  uri: string | null | undefined;
  /** Downloads again, even over a fresh cached file. */
  forceRefresh?: boolean;
  /** Downloads into the cache, and shows the file. */
  backgroundCache?: boolean;
  /** Shows nothing for an address that the service lately answered with 400 or 404. */
  suppressTerminalMissingUrl?: boolean;
  onError?: (event: { error: string }) => void;
  onLoadEnd?: () => void;
}

/** Shows an image from the cache where a copy is there or on its way, else from its address. */
export function CachedImage({
  uri,
  forceRefresh = false,
  backgroundCache = false,
  suppressTerminalMissingUrl = false,
  recyclingKey = uri,
  blurRadius,
  onError,
  onLoadEnd,
  ...view
}: CachedImageProps) {
  const wantsFile = backgroundCache || forceRefresh;
  const [shown, setShown] = useState(() => firstSource(uri, suppressTerminalMissingUrl, wantsFile));
  // A recycled row must not show the last row's face while it waits for an effect.
  if (shown.uri !== uri || shown.suppressing !== suppressTerminalMissingUrl) {
    setShown(firstSource(uri, suppressTerminalMissingUrl, wantsFile));
  }
  const asksForFile = wantsFile || shown.awaitsFile;
  const failedFile = useRef<string | null>(null);
  const reportedMissing = useRef<string | null>(null);
  const latestOnError = useRef(onError);
  useEffect(() => {
    latestOnError.current = onError;
  });

  useEffect(() => {
    failedFile.current = null;
    const missing = uri && suppressTerminalMissingUrl && isTerminalMissingImageUrl(uri) ? uri : null;
    if (missing && missing !== reportedMissing.current) {
      latestOnError.current?.({ error: 'Image URL previously returned HTTP 400/404' });
    }
    reportedMissing.current = missing;
    if (missing || !uri || !isRemoteImageUri(uri) || !asksForFile) return;
    let wanted = true;
    void getCachedImage(uri, forceRefresh).then((source) => {
      if (wanted) setShown((current) => ({ ...current, source }));
    });
    return () => {
      wanted = false;
    };
  }, [uri, forceRefresh, asksForFile, suppressTerminalMissingUrl]);

  const { source } = shown;
  if (!uri || !(source || shown.awaitsFile)) return null;

  const handleError = (error: string) => {
    if (!source) return;
    if (!shouldRetryRemoteAfterCachedSourceError(uri, source)) {
      onError?.({ error });
      return;
    }
    failedFile.current = source;
    setShown({ ...shown, source: uri });
    void invalidateCachedImage(uri);
  };
  const handleLoadEnd = () => {
    // The image view also ends a load that failed; the member sees only the one that follows it.
    if (failedFile.current === source) failedFile.current = null;
    else onLoadEnd?.();
  };
  // Without its picture yet, the view already has its place, ground and name.
  const drawn = source ? { uri: isRemoteImageUri(source) ? source : files.displayUri(source) } : undefined;

  if (blurRadius && blurRadius > 0) {
    const { style, contentFit, accessible, accessibilityLabel, accessibilityHint, accessibilityRole, alt } = view;
    return (
      <BasicImage
        source={drawn}
        style={style as StyleProp<ImageStyle>}
        resizeMode={contentFit === 'contain' ? 'contain' : 'cover'}
        blurRadius={blurRadius}
        fadeDuration={0}
        {...{ accessible, accessibilityLabel, accessibilityHint, accessibilityRole, alt }}
        onError={({ nativeEvent }) => handleError(String(nativeEvent?.error || 'Image failed to load'))}
        onLoadEnd={handleLoadEnd}
      />
    );
  }
  // The view's own disk cache would hold a second copy of each file, and show it after the file has changed.
  const filePolicy = view.cachePolicy === 'none' ? 'none' : 'memory';
  return (
    <Image
      // A list mounts only what is near; a browser that waits for more shows blank rows.
      loading="eager"
      {...view}
      cachePolicy={source === uri ? view.cachePolicy : filePolicy}
      source={drawn}
      recyclingKey={recyclingKey}
      onError={({ error }) => handleError(error)}
      onLoadEnd={handleLoadEnd}
    />
  );
}

interface ShownSource {
  uri: string | null | undefined;
  suppressing: boolean;
  source: string | null;
  /** At first there was no source, but one download that brings it. */
  awaitsFile: boolean;
}

function firstSource(uri: string | null | undefined, suppressing: boolean, wantsFile: boolean): ShownSource {
  const from = (source: string | null, awaitsFile = false) => ({ uri, suppressing, source, awaitsFile });
  if (!uri || !isRemoteImageUri(uri)) return from(uri ?? null);
  if (suppressing && isTerminalMissingImageUrl(uri)) return from(null);
  const path = getCachedImagePathSync(uri);
  if (path) return from(path);
  return wantsFile || isImageOnItsWay(uri) ? from(null, true) : from(uri);
}
