import { Modal, Pressable, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { CachedImage } from '../media/CachedImage';
import { IconButton } from './IconButton';
import { space } from './tokens';

interface PhotoViewerProps {
  uri: string | null;
  closeLabel?: string;
  onClose: () => void;
}

/** One photo, as large as the screen; a press anywhere closes it. */
export function PhotoViewer({ uri, closeLabel = 'Close photo', onClose }: PhotoViewerProps) {
  const { top } = useSafeAreaInsets();
  return (
    <Modal transparent visible={uri !== null} animationType="fade" statusBarTranslucent onRequestClose={onClose}>
      <Pressable accessible={false} tabIndex={-1} onPress={onClose} style={styles.screen}>
        <CachedImage uri={uri} alt="Photo" contentFit="contain" style={StyleSheet.absoluteFill} />
      </Pressable>
      <IconButton
        name="close"
        accessibilityLabel={closeLabel}
        variant="overlay"
        onPress={onClose}
        style={[styles.close, { top: top + space.md }]}
      />
    </Modal>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: 'rgba(0,0,0,0.92)' },
  close: { position: 'absolute', right: space.lg },
});
