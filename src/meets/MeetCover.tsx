/*
 * Layers an event's picture, or a gradient when there is none or it failed to load, beneath a
 * darkening gradient. Trying again clears the remembered failure, which mounts the picture anew.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { CachedImage } from '../media/CachedImage';
import { FailedImage } from '../ui/FailedImage';

const NO_COVER = ['#6B3A6D', '#2A1633'] as const;
/**
 * Goes with the three locations below: 12% dark at the top, 20% at two fifths of the height, 86%
 * at the bottom.
 */
const DARKENING = ['rgba(20,10,20,0.12)', 'rgba(20,10,20,0.2)', 'rgba(20,10,20,0.86)'] as const;

interface MeetCoverProps {
  uri: string | null | undefined;
}

/** Fills its frame with an event's picture, dark enough at the bottom for white words. */
export function MeetCover({ uri }: MeetCoverProps) {
  // Holds the address that failed instead of a flag, so a different uri is tried straight away.
  const [failed, setFailed] = useState<string | null>(null);
  return (
    <>
      {uri && uri !== failed ? (
        <CachedImage
          uri={uri}
          backgroundCache
          contentFit="cover"
          cachePolicy="memory-disk"
          transition={180}
          onError={() => setFailed(uri)}
          style={[StyleSheet.absoluteFill, styles.loading]}
        />
      ) : (
        <LinearGradient colors={NO_COVER} end={{ x: 1, y: 1 }} style={StyleSheet.absoluteFill} />
      )}
      {failed && <FailedImage onRetry={() => setFailed(null)} />}
      <LinearGradient colors={DARKENING} locations={[0, 0.4, 1]} style={StyleSheet.absoluteFill} />
    </>
  );
}

const styles = StyleSheet.create({ loading: { backgroundColor: NO_COVER[1] } });
