/*
 * Shows the chosen photos in a grid, where they can be removed, made the main one or added to. The
 * photo list comes from the answers and the upload progress from the wizard's queue; the two are
 * matched to give each tile its state and the step its hint. Newly picked pictures aren't added
 * here: they go to onCrop, which the parent supplies.
 */
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useStore } from 'zustand';
import { countPhotos, uploadOf } from '../../../answers/photoList';
import { PROFILE_MIN_PHOTOS } from '../../../answers/profileCompletion';
import { StepTitle } from '../../../answers/StepTitle';
import { PROFILE_MAX_PHOTOS, type ProfilePhotoQueueItem } from '../../../media/photoReferences';
import { Icon } from '../../../ui/Icon';
import { IconButton } from '../../../ui/IconButton';
import { PhotoTile } from '../../../ui/PhotoTile';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../../../ui/tokens';
import { makeMainPhoto, photoKey, pickPhotos, removePhoto } from '../wizardPhotos';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

/**
 * Used for both the gaps and the division in the width below, so the two agree when it changes.
 */
const COLUMNS = 3;

/**
 * The order of the checks is the order of urgency: one failed photo hides the news of those still
 * uploading, and either hides the tip about the main photo. With 1 failed and 2 pending the member
 * reads about the failure.
 */
function hintFor(photos: readonly string[], queue: readonly ProfilePhotoQueueItem[]): string {
  const { failed, pending } = countPhotos(photos, queue);
  if (failed > 0) return 'Some photos failed permanently. Remove or replace them before you finish.';
  if (pending > 0) {
    return 'You can continue while uploads finish. Livoza will keep retrying when the network improves.';
  }
  // With a single photo there is no other to make the main one, so the hint is empty and no line
  // is drawn.
  return photos.length > 1 ? 'Tap a photo to set it as your main.' : '';
}

export function PhotosStep({ wizard, onCrop }: StepProps) {
  const { colors } = useAppTheme();
  // Order carries meaning: the photo at index 0 is the main one, and its tile can't be pressed.
  const photos = useAnswer(wizard, 'photos');
  const queue = useStore(wizard.state, (state) => state.queue);
  // Holds the add tile disabled and swaps its icon while the picker is at work.
  const [isPicking, setIsPicking] = useState(false);
  // Takes both side gutters and the two gaps from the window, then shares the rest. If the window
  // is 390 wide, the gutter 20 and the gap 8, that is (390 - 40 - 16) / 3 = 111.3, cut to 111.
  // Rounding up instead could make three tiles wider than the row and wrap the third.
  const width = Math.floor((useWindowDimensions().width - 2 * GUTTER - (COLUMNS - 1) * space.sm) / COLUMNS);
  // The add tile uses this size too, so it fills a cell like the photos do. A width of 111 gives a
  // height of 138.75, rounded to 139.
  const size = { width, height: Math.round(width * 1.25) };
  const hint = hintFor(photos, queue);

  // What needs the member's hand stands above the photos, where no screen is too low for it.
  const hasFailed = countPhotos(photos, queue).failed > 0;
  // Built once and placed in one of two spots: above the grid after a failure, below it otherwise.
  // With an empty hint it is false, which React draws as nothing.
  const hintLine = hint !== '' && (
    <Text role="status" style={[type.label, { color: hasFailed ? colors.danger : colors.textMuted }]}>
      {hint}
    </Text>
  );

  // The tile is released before onCrop is called, so it doesn't stay locked while the pictures are
  // cropped. Whatever pickPhotos gives is passed on unchecked, so onCrop has to cope with a pick
  // that holds no pictures.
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
      {hasFailed && hintLine}
      <View style={styles.grid}>
        {photos.map((photo, index) => (
          <PhotoTile
            key={photoKey(wizard, photo)}
            uri={photo}
            size={size}
            isMain={index === 0}
            upload={uploadOf(photo, queue)}
            label={index === 0 ? 'Main photo' : `Make photo ${index + 1} your main photo`}
            disabled={index === 0}
            onPress={() => makeMainPhoto(wizard, photo)}
          >
            <IconButton
              name="close"
              variant="overlay"
              size={28}
              iconSize={16}
              accessibilityLabel={`Remove photo ${index + 1}`}
              onPress={() => void removePhoto(wizard, photo)}
              style={styles.remove}
            />
          </PhotoTile>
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
      {!hasFailed && hintLine}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: space.md },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  add: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: radius.row,
  },
  remove: { position: 'absolute', top: 4, right: 4 },
});
