import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CachedImage } from '../media/CachedImage';
import { FailedImage } from './FailedImage';
import { FONT } from './fonts';
import { Icon } from './Icon';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';

interface AvatarProps {
  uri: string | null | undefined;
  /**
   * Everything scales with it: 40 gives a radius of 20 and a letter or icon of 18.
   */
  size: number;
  /** Its first letter stands where the photo is missing. */
  name?: string;
}

/** Somebody's face in a circle. Whoever uses it says the name. */
export function Avatar({ uri, size, name = '' }: AvatarProps) {
  const { colors } = useAppTheme();
  // Destructuring takes a whole code point, so an emoji isn't cut in half. " rudo" gives "R"; a
  // blank name gives undefined, and the icon is shown.
  const [letter] = name.trim().toUpperCase();
  // Holds the failed address rather than a flag, so a new `uri` is tried at once without a reset.
  const [missing, setMissing] = useState<string | null>(null);
  return (
    <View
      aria-hidden
      style={[
        styles.circle,
        { width: size, height: size, borderRadius: size / 2, backgroundColor: colors.surfaceMuted },
      ]}
    >
      {!uri || uri === missing ? (
        letter ? (
          <Text style={{ fontFamily: FONT.bold, fontSize: size * 0.45, color: colors.textMuted }}>{letter}</Text>
        ) : (
          <Icon name="person" size={size * 0.45} color={colors.textMuted} />
        )
      ) : (
        <CachedImage
          uri={uri}
          contentFit="cover"
          cachePolicy="memory-disk"
          suppressTerminalMissingUrl
          style={StyleSheet.absoluteFill}
          onError={() => setMissing(uri)}
        />
      )}
      {missing && <FailedImage onRetry={() => setMissing(null)} />}
    </View>
  );
}

const styles = StyleSheet.create({
  circle: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
});
