/*
 * Shows the wizard's photos as a grid of tiles, with an add tile while there is room for more. The
 * photo list comes from the answers and the state of the uploads from the queue beside them; each
 * tile gets both, matched by its photo. Picked files aren't added here but handed to `onCrop`. The
 * order of the list carries meaning: the first photo is the main one, and the badge, the labels
 * and the disabled press all follow from that place.
 */
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useStore } from 'zustand';
import { CachedImage } from '../../media/CachedImage';
import { PROFILE_MAX_PHOTOS, type ProfilePhotoQueueItem } from '../../media/photoReferences';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../../ui/tokens';
import { countPhotos, photoStatus, queueItemOf } from '../photoList';
import { PROFILE_MIN_PHOTOS } from '../profileCompletion';
import { StepTitle } from '../StepTitle';
import { makeMainPhoto, photoKey, pickPhotos, removePhoto } from '../wizardPhotos';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

/**
 * The tile width is worked out from this number; the grid itself just wraps.
 */
const COLUMNS = 3;

/**
 * A failure goes before a running upload, because it needs the member to act while the other mends
 * itself. The empty string means that no hint is drawn.
 */
function hintFor(photos: readonly string[], queue: readonly ProfilePhotoQueueItem[]): string {
  const { failed, pending } = countPhotos(photos, queue);
  if (failed > 0) return 'Some photos failed permanently. Remove or replace them before you finish.';
  if (pending > 0) {
    return 'You can continue while uploads finish. Livoza will keep retrying when the network improves.';
  }
  // With a single photo there is nothing to choose: it is the main one already.
  return photos.length > 1 ? 'Tap a photo to set it as your main.' : '';
}

export function PhotosStep({ wizard, onCrop }: StepProps) {
  const { colors } = useAppTheme();
  const photos = useAnswer(wizard, 'photos');
  // Selected apart from the photos, so that progress in the queue redraws the tiles though the
  // list of photos stays the same.
  const queue = useStore(wizard.state, (state) => state.queue);
  const [isPicking, setIsPicking] = useState(false);
  // Two gutters and the two gaps between three tiles come off the window first. If the gutter were
  // 20 and the gap 8, a window of 390 would leave 334, and a third of it, rounded down, is 111.
  // Rounding up could make the row too wide, and the third tile would wrap.
  const width = Math.floor((useWindowDimensions().width - 2 * GUTTER - (COLUMNS - 1) * space.sm) / COLUMNS);
  // Upright tiles in the proportion 4 to 5: a width of 111 gives 138.75, rounded to 139.
  const size = { width, height: Math.round(width * 1.25) };
  const hint = hintFor(photos, queue);

  // The add tile is disabled while the picker is open, so a second tap can't open another. The
  // flag falls before the assets are handed on, as `onCrop` may take this step off the screen.
  const add = async () => {
    setIsPicking(true);
    const assets = await pickPhotos(wizard);
    setIsPicking(false);
    onCrop(assets);
  };
  return (
    <View style={styles.step}>
      <StepTitle
        title="Upload your best photos"
        subtitle={`Add at least ${PROFILE_MIN_PHOTOS} photos (up to ${PROFILE_MAX_PHOTOS}). Your first photo is your main profile photo. Use bright, real photos where your face is visible. If we cannot clearly see you, we will ask you to replace the photo before your profile is shown.`}
      />
      <View style={styles.grid}>
        {photos.map((photo, index) => (
          <PhotoTile
            key={photoKey(wizard, photo)}
            photo={photo}
            place={index + 1}
            item={queueItemOf(photo, queue)}
            isFailed={photoStatus(photo, queue) === 'failed'}
            size={size}
            onMakeMain={() => makeMainPhoto(wizard, photo)}
            onRemove={() => void removePhoto(wizard, photo)}
          />
        ))}
        {photos.length < PROFILE_MAX_PHOTOS && (
          <PressableScale
            role="button"
            aria-label="Add photos"
            aria-disabled={isPicking}
            disabled={isPicking}
            onPress={() => void add()}
            style={[styles.add, size, { borderColor: colors.accent, backgroundColor: colors.surfaceAccent }]}
          >
            <Icon name={isPicking ? 'cloud-upload-outline' : 'add'} size={30} color={colors.accent} />
          </PressableScale>
        )}
      </View>
      {hint !== '' && (
        <Text role="status" style={[type.label, { color: colors.textMuted }]}>
          {hint}
        </Text>
      )}
    </View>
  );
}

interface PhotoTileProps {
  photo: string;
  /**
   * Counted from one; place 1 makes the tile the main photo.
   */
  place: number;
  /** While it waits for its upload. */
  item: ProfilePhotoQueueItem | undefined;
  /**
   * Comes from the photo's status and not from `item`; it hides the progress bar and shows the
   * alert badge instead.
   */
  isFailed: boolean;
  size: { width: number; height: number };
  onMakeMain: () => void;
  onRemove: () => void;
}

/**
 * In percent: an upload that has just begun still shows a sliver of the bar.
 */
const LEAST_PROGRESS = 4;

function PhotoTile({ photo, place, item, isFailed, size, onMakeMain, onRemove }: PhotoTileProps) {
  const { colors } = useAppTheme();
  const isMain = place === 1;
  // Held between 4 and 100 for both the bar and the spoken value: no item or 0 gives 4, 55 stays
  // 55, and 120 would give 100.
  const progress = Math.max(LEAST_PROGRESS, Math.min(100, item?.progress ?? 0));
  return (
    <View style={[styles.tile, size, { backgroundColor: colors.surfaceMuted }]}>
      <PressableScale
        role="button"
        aria-label={isMain ? 'Main photo' : `Make photo ${place} your main photo`}
        aria-disabled={isMain}
        disabled={isMain}
        onPress={onMakeMain}
        style={styles.photo}
      >
        <CachedImage
          uri={photo}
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
      {isFailed && (
        <View accessible aria-label="Upload failed" style={[styles.failed, { backgroundColor: colors.danger }]}>
          <Icon name="alert" size={14} color="#FFFFFF" />
        </View>
      )}
      {item && !isFailed && !item.remoteUrl && (
        <View accessible role="progressbar" aria-label="Uploading" aria-valuenow={progress} style={styles.track}>
          <View style={[styles.progress, { width: `${progress}%`, backgroundColor: colors.accent }]} />
        </View>
      )}
      <IconButton
        name="close"
        variant="overlay"
        size={28}
        iconSize={16}
        accessibilityLabel={`Remove photo ${place}`}
        onPress={onRemove}
        style={styles.remove}
      />
    </View>
  );
}

/**
 * The tile clips what it holds, so the photo and the progress track follow its rounded corners.
 * The badges, the track and the remove button lie over the photo by absolute position and take no
 * room in the grid.
 */
const styles = StyleSheet.create({
  step: { gap: space.md },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  tile: { overflow: 'hidden', borderRadius: radius.row },
  photo: { width: '100%', height: '100%' },
  add: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: radius.row,
  },
  main: {
    position: 'absolute',
    left: 6,
    bottom: 8,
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
  track: { position: 'absolute', left: 0, right: 0, bottom: 0, height: 3, backgroundColor: 'rgba(0,0,0,0.35)' },
  progress: { height: 3 },
  remove: { position: 'absolute', top: 4, right: 4 },
});
