/*
 * Shows a picked photo in a modal card and asks for confirmation before it is sent. The photo is
 * both content and switch: null draws nothing, and ChatComposer clears it on cancel and on send.
 * The sizes follow the window, so the card adapts when the window changes.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import type { PickedAsset } from '../device/photoLibraryTypes';
import { CachedImage } from '../media/CachedImage';
import { Button } from '../ui/Button';
import { CentredCard } from '../ui/CentredCard';
import { ModalWindow } from '../ui/ModalWindow';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { imageFrame } from './messages/imageFrame';

interface PhotoPreviewProps {
  photo: PickedAsset | null;
  onSend: (photo: PickedAsset) => void;
  onClose: () => void;
}

const CARD_WIDTH = 360;
/** What else is on the card, and the room around it. */
const AROUND_PHOTO = 230;

/** A last look at a photo before it leaves. */
export function PhotoPreview({ photo, onSend, onClose }: PhotoPreviewProps) {
  const { colors } = useAppTheme();
  const { width, height } = useWindowDimensions();
  // Stands after the hooks, which must run in the same order whether or not there is a photo.
  if (!photo) return null;
  // At most 360 wide; on a narrow window it shrinks to leave a margin on both sides.
  const cardWidth = Math.min(CARD_WIDTH, width - 2 * space.lg);
  // Fits the photo into the card's inner width and a height of at most 380. A window 568 high
  // allows 568 - 230 = 338, while one 800 high would allow 570 and is held to 380.
  const frame = imageFrame(photo, {
    widest: cardWidth - 2 * space.lg,
    highest: Math.min(380, height - AROUND_PHOTO),
  });
  return (
    <ModalWindow transparent animationType="fade" onRequestClose={onClose}>
      <CentredCard onClose={onClose} style={[styles.card, { width: cardWidth, maxHeight: height - 2 * space.lg }]}>
        <Text role="heading" style={[type.heading, { color: colors.text }]}>
          Review image
        </Text>
        <Text style={[type.label, { color: colors.textMuted }]}>Make sure this is the photo you want to send.</Text>
        <View style={[styles.frame, frame, { backgroundColor: colors.surfaceMuted }]}>
          <CachedImage uri={photo.uri} contentFit="contain" style={StyleSheet.absoluteFill} />
        </View>
        <View style={styles.actions}>
          <Button compact variant="secondary" label="Cancel" onPress={onClose} style={styles.action} />
          <Button compact label="Send image" onPress={() => onSend(photo)} style={styles.action} />
        </View>
      </CentredCard>
    </ModalWindow>
  );
}

/**
 * flexShrink lets the photo's frame give way when the card reaches its maximum height, so the
 * buttons keep their room.
 */
const styles = StyleSheet.create({
  card: { padding: space.lg, borderRadius: radius.card },
  frame: { flexShrink: 1, alignSelf: 'center', marginVertical: space.xs, borderRadius: radius.row, overflow: 'hidden' },
  actions: { flexDirection: 'row', gap: space.sm },
  action: { flex: 1, paddingHorizontal: space.sm },
});
