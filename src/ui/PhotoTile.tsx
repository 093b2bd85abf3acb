import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { CachedImage } from '../media/CachedImage';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, space, type } from './tokens';

interface PhotoTileProps {
  uri: string;
  size: { width: number; height: number };
  /** What a press does, for a screen reader. */
  label: string;
  isMain: boolean;
  /** Percent, while the photo waits for its upload. */
  upload: number | 'failed' | null;
  disabled?: boolean;
  onPress: () => void;
  /** Lies over the photo. */
  children?: ReactNode;
}

const LEAST_PROGRESS = 4;

/** A photo of the own profile, where the member arranges them. */
export function PhotoTile({ uri, size, label, isMain, upload, disabled = false, onPress, children }: PhotoTileProps) {
  const { colors } = useAppTheme();
  const progress = typeof upload === 'number' ? Math.max(LEAST_PROGRESS, Math.min(100, upload)) : null;
  return (
    <View style={[styles.tile, size, { backgroundColor: colors.surfaceMuted }]}>
      <PressableScale
        role="button"
        aria-label={label}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={onPress}
        style={styles.photo}
      >
        <CachedImage
          uri={uri}
          draggable={false}
          recyclingKey={null}
          cachePolicy="memory-disk"
          contentFit="cover"
          transition={200}
          style={styles.photo}
        />
      </PressableScale>
      {isMain && (
        <View style={[styles.main, { backgroundColor: colors.accent }]}>
          <Icon name="star" size={10} color={colors.onAccent} />
          <Text style={[type.caption, { color: colors.onAccent }]}>Main</Text>
        </View>
      )}
      {upload === 'failed' && (
        <View accessible aria-label="Upload failed" style={[styles.failed, { backgroundColor: colors.danger }]}>
          <Icon name="alert" size={14} color="#FFFFFF" />
        </View>
      )}
      {progress !== null && (
        <View
          accessible
          role="progressbar"
          aria-label="Uploading"
          aria-valuemin={0}
          aria-valuemax={100}
          aria-valuenow={progress}
          style={styles.track}
        >
          <View style={[styles.progress, { width: `${progress}%`, backgroundColor: colors.accent }]} />
        </View>
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  tile: { overflow: 'hidden', borderRadius: radius.row },
  photo: { width: '100%', height: '100%' },
  main: {
    position: 'absolute',
    left: 6,
    bottom: space.md,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 3,
    paddingHorizontal: space.sm,
    borderRadius: radius.pill,
    pointerEvents: 'none',
  },
  failed: {
    position: 'absolute',
    top: 6,
    left: 6,
    width: 24,
    height: 24,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
  // Clear of the tile's round corners; its light ground and dark edge show on any photo.
  track: {
    position: 'absolute',
    left: space.md,
    right: space.md,
    bottom: 3,
    height: 6,
    borderWidth: 1,
    borderRadius: radius.pill,
    overflow: 'hidden',
    borderColor: 'rgba(20,10,20,0.5)',
    backgroundColor: 'rgba(255,255,255,0.85)',
  },
  progress: { height: '100%' },
});
