import { useState } from 'react';
import { ActivityIndicator, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useStore } from 'zustand';
import { isHostedProfilePhotoUrl, PROFILE_MAX_PHOTOS } from '../media/photoReferences';
import { countPhotos, uploadOf } from '../onboarding/photoList';
import { BottomSheet } from '../ui/BottomSheet';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { PhotoTile } from '../ui/PhotoTile';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../ui/tokens';
import { EditSection } from './EditSection';
import {
  addPhotos,
  makeMainPhoto,
  type PhotoEditor,
  photoKey,
  removePhoto,
  shownUri,
  startReplacing,
} from './photoEditor';
import { photoTileActions, replacementLabel } from './photoRules';

interface EditPhotosProps {
  photos: readonly string[];
  editor: PhotoEditor;
  onBack: () => void;
}

const COLUMNS = 3;
/** As the cropper cuts them. */
const HEIGHT_TO_WIDTH = 1.25;

export function EditPhotos({ photos, editor, onBack }: EditPhotosProps) {
  const { colors } = useAppTheme();
  const { queue, records, isLocked, replacement, crops } = useStore(editor.state);
  const [chosen, setChosen] = useState<string | null>(null);
  const width = Math.floor((useWindowDimensions().width - 2 * GUTTER - (COLUMNS - 1) * space.sm) / COLUMNS);
  const size = { width, height: Math.round(width * HEIGHT_TO_WIDTH) };
  const { failed, pending } = countPhotos(photos, queue);
  const isAdding = crops !== null;
  return (
    <EditSection
      title="Photos"
      text="Your first photo is your main profile photo. Add up to 6. Use bright, real photos where your face is visible. If we cannot clearly see you, we will ask you to replace the photo before your profile is shown."
      onBack={onBack}
    >
      <Hint isLocked={isLocked} hasFailed={failed > 0} isSettled={pending === 0 && photos.length > 0} />
      <View style={styles.grid}>
        {photos.map((photo, index) => {
          const isReplaced = replacement?.url === photo;
          const label = replacementLabel(records.find(({ url }) => url === photo)?.replacement?.status);
          return (
            <PhotoTile
              key={photoKey(editor, photo)}
              uri={shownUri(photo, queue)}
              size={size}
              isMain={index === 0}
              upload={uploadOf(photo, queue)}
              label={index === 0 ? 'Main photo options' : `Photo ${index + 1} options`}
              disabled={isLocked}
              onPress={() => setChosen(photo)}
            >
              {isReplaced && (
                <View role="status" style={styles.replacing}>
                  <ActivityIndicator color="#FFFFFF" />
                  <Text style={styles.replacingText}>
                    {replacement.phase === 'uploading' ? 'Uploading new photo' : 'Checking new photo'}
                  </Text>
                </View>
              )}
              {!isReplaced && label && (
                <Text numberOfLines={2} style={styles.label}>
                  {label}
                </Text>
              )}
              <IconButton
                name="ellipsis-horizontal"
                variant="overlay"
                size={28}
                iconSize={16}
                disabled={isLocked}
                accessibilityLabel="Photo options"
                onPress={() => setChosen(photo)}
                style={styles.options}
              />
            </PhotoTile>
          );
        })}
        {photos.length < PROFILE_MAX_PHOTOS && (
          <PressableScale
            role="button"
            aria-label="Add photos"
            aria-disabled={isAdding || isLocked}
            disabled={isAdding || isLocked}
            onPress={() => void addPhotos(editor)}
            style={[styles.add, size, { borderColor: colors.accent, backgroundColor: colors.surfaceAccent }]}
          >
            <Icon
              name={isAdding ? 'cloud-upload-outline' : isLocked ? 'lock-closed-outline' : 'add'}
              size={30}
              color={colors.accent}
            />
          </PressableScale>
        )}
      </View>
      <PhotoMenu photo={chosen} index={photos.indexOf(chosen ?? '')} editor={editor} onClose={() => setChosen(null)} />
    </EditSection>
  );
}

function Hint({ isLocked, hasFailed, isSettled }: Record<'isLocked' | 'hasFailed' | 'isSettled', boolean>) {
  const { colors } = useAppTheme();
  const warning = isLocked
    ? 'Photos are locked while verification is pending.'
    : hasFailed && 'Some queued photos failed permanently. Remove or replace them.';
  const hint = isSettled && 'Tap a photo to replace it, make it your main photo, or remove it.';
  if (!warning && !hint) return null;
  return (
    <Text role="status" style={[type.label, { color: warning ? colors.warning : colors.textMuted }]}>
      {warning || hint}
    </Text>
  );
}

interface PhotoMenuProps {
  photo: string | null;
  index: number;
  editor: PhotoEditor;
  onClose: () => void;
}

function PhotoMenu({ photo, index, editor, onClose }: PhotoMenuProps) {
  const { colors } = useAppTheme();
  const { records, replacement } = useStore(editor.state);
  const meta = records.find(({ url }) => url === photo);
  const actions = photoTileActions({
    isHosted: isHostedProfilePhotoUrl(photo ?? ''),
    index,
    meta,
    replacingThisPhoto: replacement?.url === photo,
  });
  const label = replacementLabel(meta?.replacement?.status);
  const after = (act: () => void) => () => {
    onClose();
    act();
  };
  const on = (act: (editor: PhotoEditor, photo: string) => Promise<void>) =>
    after(() => photo && void act(editor, photo));
  return (
    <BottomSheet
      // A photo that went while its menu was open takes the menu along.
      visible={photo !== null && index >= 0}
      title={index === 0 ? 'Main photo' : `Photo ${index + 1}`}
      onClose={onClose}
    >
      {label && <Text style={[type.label, { color: colors.textMuted }]}>{label}</Text>}
      {actions.canMakeMain && (
        <Button variant="secondary" icon="star-outline" label="Make main photo" onPress={on(makeMainPhoto)} />
      )}
      {actions.canReplace && (
        <Button variant="secondary" icon="image-outline" label="Replace photo" onPress={on(startReplacing)} />
      )}
      {actions.canRemove && (
        <Button variant="danger" icon="trash-outline" label="Remove photo" onPress={on(removePhoto)} />
      )}
      {actions.lastPhotoLocked && (
        <>
          <Text style={[type.label, { color: colors.textMuted }]}>
            Your profile needs at least one photo, so this one can only be replaced. To hide your profile, pause it
            instead.
          </Text>
          <Button variant="ghost" label="Pause profile" onPress={after(editor.openPrivacy)} />
        </>
      )}
      <Button variant="ghost" label="Cancel" onPress={onClose} />
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  add: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: radius.row,
  },
  options: { position: 'absolute', top: 4, right: 4 },
  replacing: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    padding: space.sm,
    backgroundColor: 'rgba(20,10,20,0.6)',
  },
  replacingText: { ...type.label, color: '#FFFFFF', textAlign: 'center' },
  label: {
    ...type.caption,
    position: 'absolute',
    top: 6,
    left: 6,
    right: 38,
    paddingVertical: 2,
    paddingHorizontal: space.sm,
    borderRadius: radius.chip,
    overflow: 'hidden',
    color: '#FFFFFF',
    backgroundColor: 'rgba(20,10,20,0.65)',
    pointerEvents: 'none',
  },
});
