import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { CachedImage, type CachedImageProps } from '../media/CachedImage';
import { HeroOverlay, type HeroOverlayProps } from '../ui/HeroOverlay';
import { Icon } from '../ui/Icon';
import { radius } from '../ui/tokens';

interface Size {
  width: number;
  height: number;
}

/** Any lower, and nobody would be recognised. */
const LEAST_HEIGHT = 104;

/** Photos give way to what the member is asked. */
export const heightForPhotos = (usual: number, room: number): number =>
  Math.round(Math.max(LEAST_HEIGHT, Math.min(usual, room)));

/** In a lower frame, for its width, the name would lie on the face: there it stands beside the photo. */
const LEAST_SHARE_UNDER_NAME = 0.85;

/** What is left of the frame's width beside the photo. */
export const widthBesidePhoto = ({ width, height }: Size): number =>
  height < width * LEAST_SHARE_UNDER_NAME ? Math.round(width - Math.min(height * 0.8, width * 0.45)) : 0;

interface DatePersonProps extends Pick<HeroOverlayProps, 'name' | 'age' | 'verified'> {
  size: Size;
  /** Draws one photo or several of that size. */
  photos: (size: Size) => ReactNode;
  /** Below the name. */
  children?: ReactNode;
}

/** Whom a date is with, or could be. */
export function DatePerson({ size, photos, ...words }: DatePersonProps) {
  const beside = widthBesidePhoto(size);
  return (
    <LinearGradient colors={GROUND} style={[styles.frame, size]}>
      {photos({ width: size.width - beside, height: size.height })}
      <HeroOverlay besideWidth={beside} {...words} />
    </LinearGradient>
  );
}

interface DatePhotoProps extends Pick<CachedImageProps, 'contentPosition'> {
  /** None shows that there is no photo. */
  uri: string | undefined;
  size: Size;
  label?: string;
}

export const DatePhoto = ({ uri, size, label, contentPosition }: DatePhotoProps) =>
  uri ? (
    <CachedImage
      uri={uri}
      accessible={label !== undefined}
      accessibilityLabel={label}
      draggable={false}
      cachePolicy="memory-disk"
      contentFit="cover"
      contentPosition={contentPosition}
      transition={200}
      style={size}
    />
  ) : (
    <View style={[styles.nobody, size]}>
      <Icon name="person" size={72} color="rgba(255,255,255,0.3)" />
    </View>
  );

const GROUND = ['#8A5A8A', '#4A2E4A'] as const;

const styles = StyleSheet.create({
  frame: { alignItems: 'flex-end', borderRadius: radius.card, overflow: 'hidden' },
  nobody: { alignItems: 'center', justifyContent: 'center' },
});
