import { StyleSheet, View } from 'react-native';
import { SongHeaderButton } from '../song/SongHeaderButton';
import type { ProfileCardSong } from '../song/songRecords';
import { IconButton } from '../ui/IconButton';
import { TabHeader, useIsRoomy } from '../ui/TabHeader';
import { useAppTheme } from '../ui/ThemeProvider';
import { space } from '../ui/tokens';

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
  /** Given only while a card is on the screen. */
  controls?: DeckControlsProps;
}

export const DiscoveryHeader = ({ controls }: DiscoveryHeaderProps) => (
  <TabHeader title="For You">{controls && <DeckControls {...controls} />}</TabHeader>
);

function DeckControls({ onRewind, song, isFocused, onPreferences, onSafety, onPrivacy }: DeckControlsProps) {
  const { colors } = useAppTheme();
  const isRoomy = useIsRoomy();
  const isCrowded = onRewind !== null && song !== null;
  const size = isRoomy || !isCrowded ? 40 : 34;
  return (
    <View style={[styles.buttons, isCrowded && styles.crowded]}>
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
  buttons: { flexDirection: 'row', gap: space.sm },
  crowded: { gap: 5 },
});
