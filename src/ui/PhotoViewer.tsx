import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { CachedImage, type CachedImageProps } from '../media/CachedImage';
import { Icon } from './Icon';
import { IconButton } from './IconButton';
import { LoadingSpinner } from './LoadingSpinner';
import { ModalWindow } from './ModalWindow';
import { Pressable } from './Pressable';
import { space } from './tokens';

interface PhotoViewerProps extends Pick<CachedImageProps, 'cachePolicy'> {
  uri: string | null;
  closeLabel?: string;
  onClose: () => void;
}

/** One photo, as large as the screen; a press anywhere closes it. */
export function PhotoViewer({ uri, closeLabel = 'Close photo', cachePolicy, onClose }: PhotoViewerProps) {
  const { top } = useSafeAreaInsets();
  return (
    <ModalWindow transparent visible={uri !== null} animationType="fade" onRequestClose={onClose}>
      <Pressable accessible={false} tabIndex={-1} onPress={onClose} style={styles.screen}>
        <Photo key={uri} uri={uri} cachePolicy={cachePolicy} />
      </Pressable>
      <IconButton
        name="close"
        accessibilityLabel={closeLabel}
        variant="overlay"
        onPress={onClose}
        style={[styles.close, { top: top + space.md }]}
      />
    </ModalWindow>
  );
}

function Photo(photo: Pick<CachedImageProps, 'uri' | 'cachePolicy'>) {
  const [progress, setProgress] = useState<'loading' | 'loaded' | 'failed'>('loading');
  return (
    <>
      {progress === 'loading' && <LoadingSpinner color="#FFFFFF" accessibilityLabel="Loading photo" />}
      {progress === 'failed' && <Icon name="image-outline" size={48} color={FAINT} />}
      <CachedImage
        {...photo}
        alt="Photo"
        contentFit="contain"
        onLoad={() => setProgress('loaded')}
        onError={() => setProgress('failed')}
        style={StyleSheet.absoluteFill}
      />
    </>
  );
}

const FAINT = 'rgba(255,255,255,0.6)';

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#000000' },
  close: { position: 'absolute', right: space.lg },
});
