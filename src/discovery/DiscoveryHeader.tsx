import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { SongHeaderButton } from '../song/SongHeaderButton';
import type { ProfileCardSong } from '../song/songRecords';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, space, type } from '../ui/tokens';

interface DeckControlsProps {
  /** Null while there is nothing to take back. */
  onRewind: (() => void) | null;
  song: ProfileCardSong | null;
  isFocused: boolean;
  onPreferences: () => void;
  onSafety: () => void;
  onPrivacy: () => void;
}

interface DiscoveryHeaderProps {
  /** Only with a card on the screen. */
  controls?: DeckControlsProps;
}

/** On a narrower phone five buttons leave too little for the large title. */
const ROOMY_WIDTH = 360;

export function DiscoveryHeader({ controls }: DiscoveryHeaderProps) {
  const { colors } = useAppTheme();
  const isRoomy = useWindowDimensions().width >= ROOMY_WIDTH;
  return (
    <View style={[styles.header, !isRoomy && styles.tight]}>
      <Text
        role="heading"
        numberOfLines={1}
        style={[isRoomy ? type.title : type.heading, styles.title, { color: colors.text }]}
      >
        For You
      </Text>
      {controls && <DeckControls {...controls} size={isRoomy ? 40 : 36} />}
    </View>
  );
}

function DeckControls({
  onRewind,
  song,
  isFocused,
  onPreferences,
  onSafety,
  onPrivacy,
  size,
}: DeckControlsProps & { size: number }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.buttons}>
      {onRewind && (
        <IconButton
          name="arrow-undo"
          accessibilityLabel="Rewind"
          size={size}
          color={colors.accent}
          onPress={onRewind}
        />
      )}
      <SongHeaderButton song={song} active={isFocused} size={size} />
      <IconButton name="options-outline" accessibilityLabel="Match preferences" size={size} onPress={onPreferences} />
      <IconButton name="shield-outline" accessibilityLabel="Block or report" size={size} onPress={onSafety} />
      <IconButton name="glasses-outline" accessibilityLabel="Browse privately" size={size} onPress={onPrivacy} />
    </View>
  );
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    minHeight: 56,
    paddingHorizontal: GUTTER,
  },
  tight: { paddingHorizontal: space.md },
  title: { flex: 1 },
  buttons: { flexDirection: 'row', gap: 5 },
});
