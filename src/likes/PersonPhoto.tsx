import { useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { CachedImage, type CachedImageProps } from '../media/CachedImage';
import { FailedImage } from '../ui/FailedImage';
import { Icon } from '../ui/Icon';
import { useAppTheme } from '../ui/ThemeProvider';

interface PersonPhotoProps extends Pick<CachedImageProps, 'contentPosition' | 'transition'> {
  uri: string | null | undefined;
  iconSize: number;
  style?: StyleProp<ViewStyle>;
}

/** Somebody's photo in the frame that the style gives, or a figure where there is none to see. */
export function PersonPhoto({ uri, iconSize, style, ...image }: PersonPhotoProps) {
  const { colors } = useAppTheme();
  const [failedUri, setFailedUri] = useState<string | null>(null);
  const isThere = Boolean(uri) && uri !== failedUri;
  return (
    <View aria-hidden style={[styles.frame, { backgroundColor: colors.surfaceMuted }, style]}>
      {isThere ? (
        <CachedImage
          uri={uri}
          contentFit="cover"
          cachePolicy="memory-disk"
          draggable={false}
          onError={() => setFailedUri(uri ?? null)}
          style={StyleSheet.absoluteFill}
          {...image}
        />
      ) : (
        <Icon name="person" size={iconSize} color={`${colors.textMuted}73`} />
      )}
      {failedUri && <FailedImage onRetry={() => setFailedUri(null)} />}
    </View>
  );
}

const styles = StyleSheet.create({ frame: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' } });
