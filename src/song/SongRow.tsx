/*
 * Shows one song of the member as a card: status, title, artist, the part that plays, a review
 * message and the actions the parent allows. The parent decides how the song stands by passing
 * status and the handlers; the row keeps no state of its own. PlayButton gets playback from
 * useProfileSong and vanishes when that reports it unavailable.
 */
import { StyleSheet, View } from 'react-native';
import { Button } from '../ui/Button';
import { haptic } from '../ui/haptic';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { type SongStatus, toOwnSong } from './mySong';
import { formatSongClock, type ProfileSong } from './songRecords';
import { useProfileSong } from './useProfileSong';

interface SongRowProps {
  song: ProfileSong;
  status: SongStatus;
  /**
   * Leaving a handler out hides its button; with neither, the whole line of actions goes, so no
   * empty gap remains.
   */
  onChangeMinute?: () => void;
  onRemove?: () => void;
}

/** One of the member's own songs: how it stands, and what can be done with it. */
export function SongRow({ song, status, onChangeMinute, onRemove }: SongRowProps) {
  const { colors } = useAppTheme();
  const tones = { accent: colors.accent, muted: colors.textMuted, danger: colors.danger };
  // start_ms is where the part begins and duration_ms how long it lasts: 30000 and 60000 give the
  // clocks for 30 s and 90 s. Below, filter(Boolean) drops an empty artist, so the line doesn't
  // begin with a dot.
  const part = `${formatSongClock(song.start_ms)} – ${formatSongClock(song.start_ms + song.duration_ms)}`;
  return (
    <View style={[styles.row, { backgroundColor: colors.surface, borderColor: colors.border }]}>
      <View style={styles.song}>
        <PlayButton song={song} />
        <View style={styles.texts}>
          <Text style={[type.labelStrong, { color: tones[status.tone] }]}>{status.label}</Text>
          <Text numberOfLines={1} style={[type.subheading, { color: colors.text }]}>
            {song.title || 'Your song'}
          </Text>
          <Text numberOfLines={1} style={[styles.part, { color: colors.textMuted }]}>
            {[song.artist, part].filter(Boolean).join(' · ')}
          </Text>
        </View>
      </View>
      {song.review_message !== '' && (
        <Text style={[type.label, { color: colors.textSoft }]}>{song.review_message}</Text>
      )}
      {(onChangeMinute || onRemove) && (
        <View style={styles.actions}>
          {onChangeMinute && (
            <Button
              label="Change the minute"
              variant="secondary"
              compact
              onPress={onChangeMinute}
              style={styles.wide}
            />
          )}
          {onRemove && <Button label="Remove" variant="ghost" compact onPress={onRemove} />}
        </View>
      )}
    </View>
  );
}

function PlayButton({ song }: { song: ProfileSong }) {
  // A song without an address is passed as null because a hook can't be skipped: it has to run on
  // each render, and the early return comes after it.
  const { available, playing, loading, toggle } = useProfileSong(song.url ? toOwnSong(song) : null, false, {
    remember: false,
  });
  if (!available) return null;
  // Loading counts as playing here, so the button changes before the first sound is heard.
  const selected = playing || loading;
  return (
    <IconButton
      name={selected ? 'pause' : 'play'}
      accessibilityLabel={selected ? 'Pause your song' : 'Play your song'}
      variant="accent"
      onPress={() => {
        haptic.soft();
        toggle();
      }}
    />
  );
}

const styles = StyleSheet.create({
  row: { gap: space.md, padding: space.lg, borderWidth: 1, borderRadius: radius.card },
  song: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  texts: { flex: 1 },
  part: { ...type.caption, fontVariant: ['tabular-nums'] },
  actions: { flexDirection: 'row', gap: space.sm },
  wide: { flex: 1 },
});
