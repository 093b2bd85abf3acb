import { Image, type ImageStyle } from 'expo-image';
import type { StyleProp } from 'react-native';
import { useAppTheme } from '../ui/ThemeProvider';

const wordmark = require('../../assets/brand/brand-wordmark.png') as number;
const googleLogo = require('../../assets/brand/google-g-logo.png') as number;

const WORDMARK_SHAPE = 557 / 488;

interface BrandWordmarkProps {
  width?: number;
  /** Lies on a picture or another dark ground. */
  light?: boolean;
  style?: StyleProp<ImageStyle>;
}

export function BrandWordmark({ width = 156, light = false, style }: BrandWordmarkProps) {
  const { isDark } = useAppTheme();
  return (
    <Image
      source={wordmark}
      accessibilityLabel="Livoza"
      cachePolicy="memory-disk"
      contentFit="contain"
      tintColor={light || isDark ? '#FFFFFF' : null}
      style={[{ width, aspectRatio: WORDMARK_SHAPE }, style]}
    />
  );
}

/** Google's own mark, in its own colours, as its rules for sign-in buttons ask. */
export const GoogleGLogo = ({ size = 24 }: { size?: number }) => (
  <Image source={googleLogo} aria-hidden contentFit="contain" style={{ width: size, height: size }} />
);
