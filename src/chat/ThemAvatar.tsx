import { StyleSheet, View } from 'react-native';
import { CachedImage } from '../media/CachedImage';
import { Icon } from '../ui/Icon';
import { useAppTheme } from '../ui/ThemeProvider';

interface ThemAvatarProps {
  photoUrl: string | null;
  size?: number;
}

/** The other person's face beside what they say. */
export function ThemAvatar({ photoUrl, size = 28 }: ThemAvatarProps) {
  const { colors } = useAppTheme();
  return (
    <View
      aria-hidden
      style={[styles.disc, { width: size, height: size, borderRadius: size / 2, backgroundColor: colors.accentSoft }]}
    >
      <Icon name="person" size={size * 0.55} color={colors.accent} />
      {photoUrl && <CachedImage uri={photoUrl} contentFit="cover" style={StyleSheet.absoluteFill} backgroundCache />}
    </View>
  );
}

const styles = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
});
