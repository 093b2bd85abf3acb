import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { Button } from '../ui/Button';
import { ModalWindow } from '../ui/ModalWindow';
import { ProgressBar } from '../ui/ProgressBar';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, space, type } from '../ui/tokens';
import { SongMark } from './SongMark';
import { SongPickView } from './SongPickView';
import { useSongPlayer } from './SongPlayerProvider';
import type { MySong, SongUpload } from './songRecords';
import {
  chooseFile,
  closeSongSheet,
  endSongSheet,
  openSongSheet,
  type SongSheet,
  type SongSheetState,
} from './songSheet';

interface ProfileSongSheetProps {
  visible: boolean;
  onClose: () => void;
  onSaved: (song: MySong) => void;
  /** An earlier upload, to pick another minute of it; null for a new song. */
  repickUploadId: SongUpload['upload_id'] | null;
  repickStartMs: number | null;
  /** Stands in the button's place when the member may not add a song. */
  blockedMessage: string | null;
}

/** The full-screen sheet in which the member adds, replaces or recuts the song of the own profile. */
export function ProfileSongSheet({
  visible,
  onClose,
  onSaved,
  repickUploadId,
  repickStartMs,
  blockedMessage,
}: ProfileSongSheetProps) {
  const [sheet, setSheet] = useState<SongSheet | null>(null);
  const player = useSongPlayer();

  // What it is opened with stays for the whole opening.
  const open = useEffectEvent(() => {
    player?.stop();
    const opened = openSongSheet({
      repick: repickUploadId === null ? null : { uploadId: repickUploadId, startMs: repickStartMs },
      onSaved,
      onClose,
    });
    setSheet(opened);
    return () => endSongSheet(opened);
  });
  useEffect(() => {
    if (visible) return open();
  }, [visible]);

  return (
    <ModalWindow visible={visible} animationType="slide" onRequestClose={() => sheet && closeSongSheet(sheet)}>
      {sheet && <Body sheet={sheet} blockedMessage={blockedMessage} isRepick={repickUploadId !== null} />}
    </ModalWindow>
  );
}

interface BodyProps {
  sheet: SongSheet;
  blockedMessage: string | null;
  isRepick: boolean;
}

function Body({ sheet, blockedMessage, isRepick }: BodyProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const view = useStore(sheet.state);
  return (
    <GestureHandlerRootView style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <ScreenHeader title="Your song" icon="close" onBack={() => closeSongSheet(sheet)} />
      <ScrollView
        contentContainerStyle={[styles.content, { paddingBottom: Math.max(insets.bottom, space.lg) + space.sm }]}
      >
        {view.phase === 'pick' ? (
          <SongPickView sheet={sheet} view={view} isRepick={isRepick} />
        ) : (
          <Stage sheet={sheet} view={view} blockedMessage={blockedMessage} />
        )}
      </ScrollView>
    </GestureHandlerRootView>
  );
}

interface StageProps {
  sheet: SongSheet;
  view: Exclude<SongSheetState, { phase: 'pick' }>;
  blockedMessage: string | null;
}

const INVITATION = 'Choose a song from your phone, then pick the minute that plays when someone opens your profile.';
const RULES =
  "MP3, M4A, WAV or OGG, up to 20 MB. Only add music you're allowed to share: we take songs down when their owner asks. Each song is checked before it plays.";

/** What the sheet shows before there is a song to pick a minute of. */
function Stage({ sheet, view, blockedMessage }: StageProps) {
  const { colors } = useAppTheme();
  if (view.phase === 'uploading') return <Uploading view={view} onCancel={() => closeSongSheet(sheet)} />;
  const failed = view.phase === 'error';
  const isBlocked = !failed && blockedMessage !== null;
  return (
    <>
      <View style={styles.middle}>
        <SongMark />
        <Text role="heading" style={[styles.headline, { color: colors.text }]}>
          {failed ? "Let's try that again" : 'Add a song'}
        </Text>
        <Text accessibilityRole={failed ? 'alert' : 'text'} style={[styles.text, { color: colors.textMuted }]}>
          {failed ? view.message : INVITATION}
        </Text>
      </View>
      <View style={styles.foot}>
        {isBlocked ? (
          <Text style={[styles.text, { color: colors.danger }]}>{blockedMessage}</Text>
        ) : (
          <Button label="Choose a song" icon="folder-open-outline" onPress={() => void chooseFile(sheet)} />
        )}
        <Text style={[styles.print, { color: colors.textMuted }]}>{RULES}</Text>
      </View>
    </>
  );
}

interface UploadingProps {
  view: Extract<SongSheetState, { phase: 'uploading' }>;
  onCancel: () => void;
}

function Uploading({ view: { fileName, progress }, onCancel }: UploadingProps) {
  const { colors } = useAppTheme();
  const percent = Math.round(progress.fraction * 100);
  const isReading = progress.phase === 'reading';
  const shown = isReading ? Math.max(8, percent) : percent;
  return (
    <>
      <View style={styles.middle}>
        <SongMark busy />
        {fileName && (
          <Text numberOfLines={2} style={[styles.headline, { color: colors.text }]}>
            {fileName}
          </Text>
        )}
        <ProgressBar
          percent={shown}
          label={isReading ? 'Reading your song' : 'Uploading your song'}
          style={styles.progress}
        />
        <Text style={[styles.text, { color: colors.textMuted }]}>
          {isReading ? 'Reading your song…' : `Uploading your song… ${percent}%`}
        </Text>
      </View>
      <View style={styles.foot}>
        <Button label="Cancel" variant="secondary" onPress={onCancel} />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { flexGrow: 1, paddingHorizontal: GUTTER, paddingTop: space.lg, gap: space.xl },
  middle: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.md },
  headline: { ...type.display, marginTop: space.md, textAlign: 'center' },
  text: { ...type.body, maxWidth: 320, alignSelf: 'center', textAlign: 'center', fontVariant: ['tabular-nums'] },
  progress: { marginTop: space.md },
  foot: { gap: space.md },
  print: { ...type.caption, textAlign: 'center' },
});
