import { useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { CachedImage } from '../media/CachedImage';
import { FailedImage } from './FailedImage';
import { HeroOverlay, type HeroOverlayProps } from './HeroOverlay';
import { Icon } from './Icon';
import { LoadingSpinner } from './LoadingSpinner';
import { type GradientColors, PhotoPlaceholder } from './PhotoPlaceholder';
import { cropPosition, type PhotoFocus, profilePhotoFrameHeight, showsWhole } from './profilePhotoFrame';
import { useAppTheme } from './ThemeProvider';
import { radius } from './tokens';

const DEFAULT_GRADIENT = ['#1A0F1A', '#3D2B3D'] as const;
const PLACEHOLDER_ICON = 'rgba(255,255,255,0.3)';
const SPINNER = 'rgba(255,255,255,0.5)';

export interface TesseraPhotoBlockProps extends PhotoFacts, Partial<HeroOverlayProps> {
  uri: string | null | undefined;
  gradientColors?: GradientColors;
  /** The first photo of a profile: it carries the name and loads before the others. */
  isHero?: boolean;
  /** When false the photo waits behind its placeholder. */
  loadEnabled?: boolean;
  /** Where what stands below the photo has to show. */
  mostHeight?: number;
}

interface PhotoFacts extends PhotoFocus {
  /** An address that lately answered 400 or 404 fails at once, without a request. */
  suppressTerminalMissingUrl?: boolean;
  /** Called once, loaded or failed. */
  onImageLoadEnd?: () => void;
  onImageError?: (uri: string) => void;
}

export function TesseraPhotoBlock({
  uri,
  gradientColors = DEFAULT_GRADIENT,
  isHero = false,
  loadEnabled = true,
  mostHeight = Number.POSITIVE_INFINITY,
  name,
  age,
  location,
  distanceKm,
  verified,
  lastActive,
  heroBottomClearance,
  ...photo
}: TesseraPhotoBlockProps) {
  const { colors } = useAppTheme();
  const { width } = useWindowDimensions();
  const frame = {
    height: Math.min(profilePhotoFrameHeight(width), mostHeight),
    borderRadius: isHero ? radius.hero : radius.card,
    backgroundColor: colors.surfaceMuted,
  };
  return (
    <View style={[styles.frame, frame]}>
      {uri && loadEnabled ? (
        <Photo key={uri} uri={uri} gradientColors={gradientColors} isHero={isHero} {...photo} />
      ) : (
        <PhotoPlaceholder colors={gradientColors}>
          <Icon name="person" size={80} color={PLACEHOLDER_ICON} />
        </PhotoPlaceholder>
      )}
      {isHero && <HeroOverlay {...{ name, age, location, distanceKm, verified, lastActive, heroBottomClearance }} />}
    </View>
  );
}

interface PhotoProps extends PhotoFacts {
  uri: string;
  gradientColors: GradientColors;
  isHero: boolean;
}

function Photo({
  uri,
  gradientColors,
  isHero,
  suppressTerminalMissingUrl = false,
  onImageLoadEnd,
  onImageError,
  ...focus
}: PhotoProps) {
  const [phase, setPhase] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const ended = useRef(false);

  // The image view also ends a load that failed.
  const end = (result: 'loaded' | 'failed') => {
    if (ended.current) return;
    ended.current = true;
    setPhase(result);
    onImageLoadEnd?.();
    if (result === 'failed') onImageError?.(uri);
  };

  const tryAgain = () => {
    ended.current = false;
    setPhase('loading');
  };

  if (phase === 'failed') {
    return (
      <PhotoPlaceholder colors={gradientColors}>
        <Icon name="image-outline" size={80} color={PLACEHOLDER_ICON} />
        <FailedImage onRetry={tryAgain} />
      </PhotoPlaceholder>
    );
  }
  const whole = showsWhole(focus.photoWidth, focus.photoHeight);
  return (
    <>
      {/* It stays below the photo, which fades in: in between, the frame's own ground would flash. */}
      <PhotoPlaceholder colors={gradientColors}>
        {phase === 'loading' && <LoadingSpinner size="large" color={SPINNER} />}
      </PhotoPlaceholder>
      {whole && (
        <>
          <CachedImage
            uri={uri}
            backgroundCache
            suppressTerminalMissingUrl={suppressTerminalMissingUrl}
            blurRadius={18}
            contentFit="cover"
            priority="low"
            style={styles.blurred}
          />
          <View style={styles.veil} />
        </>
      )}
      <CachedImage
        uri={uri}
        // The deck fetches first photos ahead, and the blurred ground shows the same one.
        backgroundCache={isHero || whole}
        suppressTerminalMissingUrl={suppressTerminalMissingUrl}
        accessible
        accessibilityLabel="Profile photo"
        // A browser would carry the picture away instead of the card.
        draggable={false}
        cachePolicy="memory-disk"
        contentFit={whole ? 'contain' : 'cover'}
        contentPosition={whole ? 'center' : cropPosition(focus)}
        priority={isHero ? 'high' : 'normal'}
        transition={300}
        onLoadEnd={() => end('loaded')}
        onError={() => end('failed')}
        style={StyleSheet.absoluteFill}
      />
    </>
  );
}

const styles = StyleSheet.create({
  frame: { width: '100%', overflow: 'hidden' },
  // Wider than the frame, which cuts off the pale rim that a blur leaves.
  blurred: { position: 'absolute', top: -36, right: -36, bottom: -36, left: -36 },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(10,8,10,0.34)', pointerEvents: 'none' },
});
