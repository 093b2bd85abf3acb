import { StyleSheet, View } from 'react-native';
import { haptic } from '../ui/haptic';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { useAppTheme } from '../ui/ThemeProvider';
import { control } from '../ui/tokens';
import { EqualiserBar } from './EqualiserBar';
import type { ProfileCardSong } from './songRecords';
import { useProfileSong } from './useProfileSong';

interface SongHeaderButtonProps {
  song: ProfileCardSong | null | undefined;
  /** The screen is in front. */
  active: boolean;
  size?: number;
}

/** Plays the song of the profile on the screen; nothing where there is none. */
export function SongHeaderButton({ song, active, size = 40 }: SongHeaderButtonProps) {
  const { colors } = useAppTheme();
  const { available, playing, loading, toggle } = useProfileSong(song, active);
  if (!available) return null;
  const selected = playing || loading;
  const bar = { moving: playing, height: size * 0.42, color: colors.accent };
  return (
    <PressableScale
      accessibilityRole="button"
      aria-label={selected ? 'Pause their song' : 'Play their song'}
      aria-selected={selected}
      hitSlop={Math.max(0, (control.icon - size) / 2)}
      onPress={() => {
        haptic.soft();
        toggle();
      }}
      style={[
        styles.circle,
        { width: size, height: size, borderRadius: size / 2 },
        selected
          ? { backgroundColor: colors.accentSoft, borderColor: colors.accent }
          : { backgroundColor: colors.surface, borderColor: colors.border },
      ]}
    >
      {selected ? (
        <View style={styles.bars}>
          <EqualiserBar index={0} {...bar} />
          <EqualiserBar index={1} {...bar} />
          <EqualiserBar index={2} {...bar} />
        </View>
      ) : (
        <Icon name="play" size={Math.round(size * 0.45)} color={colors.accent} style={styles.play} />
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  circle: { alignItems: 'center', justifyContent: 'center', borderWidth: 1 },
  bars: { flexDirection: 'row', gap: 3 },
  play: { marginLeft: 2 },
});
