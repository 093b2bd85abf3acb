/*
 * Renders the step in which a stretch of an uploaded song is picked, listened to and saved. The
 * sheet owns the state: the parent hands in its 'pick' phase as view, and presses and drags go
 * back through the songSheet functions or the sheet's preview, so the components keep nothing
 * themselves. Picker and PreviewRow subscribe to the preview store on their own, which keeps
 * playback updates from rendering the whole screen again. Starting a drag stops the preview, and
 * so does unmounting PreviewRow.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { songPlaybackAvailable } from '../device/audio';
import { Button } from '../ui/Button';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { SongPartPicker } from './SongPartPicker';
import type { SongPreview } from './songPreview';
import { SONG_CLIP_MS } from './songRecords';
import {
  chooseFile,
  chooseStart,
  clipLengthMs,
  type SongSheet,
  type SongSheetState,
  saveSong,
  togglePreview,
} from './songSheet';

interface SongPickViewProps {
  sheet: SongSheet;
  /**
   * Extract narrows the union to its 'pick' member, so upload, startMs and the rest can be read
   * without checks; the caller has to test the phase before rendering.
   */
  view: Extract<SongSheetState, { phase: 'pick' }>;
  isRepick: boolean;
}

/** The member chooses the minute that plays, and hears it. */
export function SongPickView({ sheet, view, isRepick }: SongPickViewProps) {
  const { colors } = useAppTheme();
  const { upload, saving, error, previewAddress } = view;
  const durationMs = upload.duration_ms;
  // Shown just for songs longer than SONG_CLIP_MS. One of that length or shorter gets the other
  // sentence, whatever isRepick says.
  const leadIn = isRepick ? 'Drag the window to choose another minute.' : STRONGEST;
  return (
    <View style={styles.view}>
      <View style={styles.head}>
        <Text role="heading" style={[type.display, { color: colors.text }]}>
          Pick your minute
        </Text>
        <Text style={[type.body, { color: colors.textMuted }]}>
          {durationMs <= SONG_CLIP_MS ? 'Your song is under a minute, so all of it plays.' : leadIn}
        </Text>
      </View>
      <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}>
        <Picker sheet={sheet} view={view} />
        {previewAddress !== null && songPlaybackAvailable && (
          <PreviewRow preview={sheet.preview} onPress={() => togglePreview(sheet)} />
        )}
      </View>
      {error && (
        <Text role="alert" style={[type.label, { color: colors.danger }]}>
          {error}
        </Text>
      )}
      <View style={styles.actions}>
        <Button label="Use this minute" loading={saving} onPress={() => void saveSong(sheet)} />
        <Button label="Choose another song" variant="ghost" disabled={saving} onPress={() => void chooseFile(sheet)} />
        <Text style={[type.caption, styles.print, { color: colors.textMuted }]}>
          Your song plays on your profile once it has been checked.
        </Text>
      </View>
    </View>
  );
}

/**
 * Read when SongPickView renders, by which time the module has run to its end; so it can stand
 * below its use.
 */
const STRONGEST = 'We started you on the strongest minute. Drag the window to choose another.';

/** Alone in following the preview, five times a second. */
function Picker({ sheet, view: { upload, startMs } }: Pick<SongPickViewProps, 'sheet' | 'view'>) {
  // Null while nothing plays, so a position that changes in silence causes no render: useStore
  // compares the selected value, not the whole state.
  const playheadMs = useStore(sheet.preview.state, ({ playing, positionMs }) => (playing ? positionMs : null));
  return (
    <SongPartPicker
      waveform={upload.waveform}
      durationMs={upload.duration_ms}
      clipMs={clipLengthMs(upload)}
      startMs={startMs}
      onChange={(startMs) => chooseStart(sheet, startMs)}
      playheadMs={playheadMs}
      onDragStart={sheet.preview.stop}
    />
  );
}

/**
 * Mounted only while there is a preview address and the phone can play songs. The cleanup
 * therefore also stops the sound when the address goes back to null, not just when the screen
 * closes.
 */
function PreviewRow({ preview, onPress }: { preview: SongPreview; onPress: () => void }) {
  const { colors } = useAppTheme();
  const playing = useStore(preview.state, (state) => state.playing);
  // Nobody could silence it once another screen has taken the place of this one.
  useEffect(() => () => preview.stop(), [preview]);
  return (
    <View style={styles.preview}>
      <IconButton
        name={playing ? 'pause' : 'play'}
        accessibilityLabel={playing ? 'Stop the preview' : 'Play this minute'}
        variant="accent"
        onPress={onPress}
      />
      <Text aria-hidden style={[type.bodyStrong, { color: colors.text }]}>
        {playing ? 'Playing your minute' : 'Play this minute'}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  view: { flexGrow: 1, gap: space.xl },
  head: { gap: space.sm },
  card: { gap: space.lg, padding: space.lg, borderWidth: 1, borderRadius: radius.card },
  preview: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  actions: { marginTop: 'auto', gap: space.xs },
  print: { textAlign: 'center' },
});
