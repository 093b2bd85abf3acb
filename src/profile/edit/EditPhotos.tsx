import { useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useStore } from 'zustand';
import { countPhotos, uploadOf, withPhotoAt } from '../../answers/photoList';
import { isHostedProfilePhotoUrl, PROFILE_MAX_PHOTOS } from '../../media/photoReferences';
import { BottomSheet } from '../../ui/BottomSheet';
import { Button } from '../../ui/Button';
import { haptic } from '../../ui/haptic';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PhotoTile } from '../../ui/PhotoTile';
import { PressableScale } from '../../ui/PressableScale';
import { SheetOption } from '../../ui/SheetOption';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../../ui/tokens';
import { EditSection } from './EditSection';
import { MovableTile } from './MovableTile';
import { addPhotos, startReplacing } from './newPhotos';
import { makeMainPhoto, movePhoto, removePhoto } from './photoChanges';
import { type PhotoEditor, photoKey, shownUri } from './photoEditor';
import { photoTileActions, replacementLabel } from './photoRules';

interface EditPhotosProps {
  photos: readonly string[];
  editor: PhotoEditor;
  onBack: () => void;
}

const COLUMNS = 3;
const GAP = space.sm;
/** The shape of the tiles: photos are cut to it. */
const HEIGHT_TO_WIDTH = 1.25;

export function EditPhotos({ photos, editor, onBack }: EditPhotosProps) {
  const { colors } = useAppTheme();
  const { queue, isLocked, crops } = useStore(editor.state);
  const [chosen, setChosen] = useState<string | null>(null);
  /** The photo under the finger, and the place where it would fall. */
  const [held, setHeld] = useState<{ photo: string; place: number } | null>(null);
  /** The finger that let a photo go has not pressed it, though a browser says so. */
  const hasMoved = useRef(false);
  const width = Math.floor((useWindowDimensions().width - 2 * GUTTER - (COLUMNS - 1) * GAP) / COLUMNS);
  const size = { width, height: Math.round(width * HEIGHT_TO_WIDTH) };
  const { failed, pending } = countPhotos(photos, queue);
  const isAdding = crops !== null;
  const isFull = photos.length >= PROFILE_MAX_PHOTOS;
  const grid = { columns: COLUMNS, count: photos.length, stepX: width + GAP, stepY: size.height + GAP };
  const shown = held ? withPhotoAt(photos, held.photo, held.place) : photos;
  const choose = (photo: string) => {
    if (!hasMoved.current) setChosen(photo);
  };
  return (
    <EditSection
      title="Photos"
      text="Your first photo is your main profile photo. Add up to 6. Use bright, real photos where your face is visible. If we cannot clearly see you, we will ask you to replace the photo before your profile is shown."
      onBack={onBack}
    >
      {(isLocked || photos.length > 0) && <Hint isLocked={isLocked} hasFailed={failed > 0} isUploading={pending > 0} />}
      <View style={{ height: Math.ceil((photos.length + (isFull ? 0 : 1)) / COLUMNS) * grid.stepY - GAP }}>
        {photos.map((photo) => {
          const key = photoKey(editor, photo);
          const place = shown.indexOf(photo);
          return (
            <MovableTile
              key={key}
              grid={grid}
              place={place}
              isHeld={held?.photo === photo}
              disabled={isLocked || photos.length < 2}
              onTouch={() => {
                hasMoved.current = false;
              }}
              onHold={() => {
                hasMoved.current = true;
                haptic.soft();
                setHeld({ photo, place });
              }}
              onHover={(over) => {
                haptic.select();
                setHeld({ photo, place: over });
              }}
              onDrop={() => {
                if (held?.photo !== photo) return;
                movePhoto(editor, photo, held.place);
                setHeld(null);
              }}
            >
              <OwnPhoto photo={photo} place={place} size={size} editor={editor} onPress={() => choose(photo)} />
            </MovableTile>
          );
        })}
        {!isFull && (
          <PressableScale
            role="button"
            aria-label="Add photos"
            aria-disabled={isAdding || isLocked}
            disabled={isAdding || isLocked}
            onPress={() => void addPhotos(editor)}
            style={[
              styles.add,
              size,
              { left: (photos.length % COLUMNS) * grid.stepX, top: Math.floor(photos.length / COLUMNS) * grid.stepY },
              { borderColor: colors.accent, backgroundColor: colors.surfaceAccent },
            ]}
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

interface OwnPhotoProps {
  photo: string;
  place: number;
  size: { width: number; height: number };
  editor: PhotoEditor;
  onPress: () => void;
}

function OwnPhoto({ photo, place, size, editor, onPress }: OwnPhotoProps) {
  const { queue, records, isLocked, replacement } = useStore(editor.state);
  const isReplaced = replacement?.url === photo;
  const label = replacementLabel(records.find(({ url }) => url === photo)?.replacement?.status);
  return (
    <PhotoTile
      uri={shownUri(photo, queue)}
      size={size}
      isMain={place === 0}
      upload={uploadOf(photo, queue)}
      label={place === 0 ? 'Main photo options' : `Photo ${place + 1} options`}
      disabled={isLocked}
      onPress={onPress}
    >
      {isReplaced && (
        <View style={styles.replacing}>
          <ActivityIndicator color="#FFFFFF" />
          <Text role="status" style={styles.replacingText}>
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
        onPress={onPress}
        style={styles.options}
      />
    </PhotoTile>
  );
}

function Hint({ isLocked, hasFailed, isUploading }: Record<'isLocked' | 'hasFailed' | 'isUploading', boolean>) {
  const { colors } = useAppTheme();
  const news =
    (isLocked && 'Photos are locked while verification is pending.') ||
    (hasFailed && 'Some queued photos failed permanently. Remove or replace them.') ||
    (isUploading && 'New photos join your profile once they are uploaded. Livoza keeps trying.');
  return (
    <View>
      {/* The longest text always keeps its room, so that the photos don't jump. */}
      <Text aria-hidden={Boolean(news)} style={[type.label, { color: colors.textMuted }, news && styles.unseen]}>
        Tap a photo to replace it, make it your main photo, or remove it. Hold it to move it.
      </Text>
      {news && (
        <Text role="status" style={[type.label, styles.news, { color: colors.textSoft }]}>
          {news}
        </Text>
      )}
    </View>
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
      <View>
        {actions.canReplace && <SheetOption icon="image-outline" label="Replace photo" onPress={on(startReplacing)} />}
        {actions.canMakeMain && <SheetOption icon="star-outline" label="Make main photo" onPress={on(makeMainPhoto)} />}
        {actions.canRemove && (
          <SheetOption icon="trash-outline" tone="danger" label="Remove photo" onPress={on(removePhoto)} />
        )}
      </View>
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
  unseen: { opacity: 0 },
  news: { position: 'absolute', top: 0, left: 0, right: 0 },
  add: {
    position: 'absolute',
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
