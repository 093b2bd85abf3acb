import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showAlert } from '../device/alert';
import { isRefusal } from '../services/requests/apiErrors';
import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { forSameMember } from '../services/session/sameMember';
import { Button } from '../ui/Button';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import {
  askAfterLostAnswer,
  LIVE_SONG_STATUS,
  type MySongState,
  pendingSongStatus,
  refreshMySong,
  setMySong,
} from './mySong';
import { ProfileSongSheet } from './ProfileSongSheet';
import { SongRow } from './SongRow';
import { dismissMyPendingSong, removeMySong } from './songClient';
import type { MySong, ProfileSong, SongUpload } from './songRecords';

const INTRO =
  'Add a song and pick one minute of it. It plays by itself when someone opens your profile, and they can pause it. Only you see its name.';

const POLL_MS = 2500;
const MOST_POLLS = 15;
const REMOVABLE: readonly string[] = ['rejected', 'failed', 'pending_review'];

/** What the sheet was opened for. */
type SheetRequest = { uploadId: SongUpload['upload_id']; startMs: number } | 'new song';

/** Asks again and again while the service cuts the chosen minute. */
function usePendingSongPoll(pending: ProfileSong | null | undefined): void {
  const id = pending?.status === 'processing' ? pending.id : null;
  useEffect(() => {
    if (id === null) return;
    let polls = 0;
    const timer = setInterval(() => {
      polls += 1;
      if (polls >= MOST_POLLS) clearInterval(timer);
      void refreshMySong();
    }, POLL_MS);
    return () => clearInterval(timer);
  }, [id]);
}

interface SongRemoval {
  ask: () => Promise<MySong>;
  isDone: (state: MySong) => boolean;
}

const REMOVAL: SongRemoval = { ask: removeMySong, isDone: ({ song }) => song === null };
const DISMISSAL: SongRemoval = { ask: dismissMyPendingSong, isDone: ({ pending_song }) => pending_song === null };

async function remove({ ask, isDone }: SongRemoval): Promise<void> {
  const follow = forSameMember();
  try {
    const answer = await ask();
    follow(() => setMySong(answer));
  } catch (error) {
    if (isAccountUnavailableError(error)) return;
    const state = isRefusal(error) ? null : await askAfterLostAnswer();
    if (state && isDone(state)) return;
    follow(() => showAlert({ title: 'Song', message: getErrorMessage(error) }));
  }
}

/** Where the member sees, hears, changes and removes the own song. */
export function ProfileSongPanel({ mySong, intro = INTRO }: { mySong: MySongState; intro?: string }) {
  const { colors } = useAppTheme();
  const [request, setRequest] = useState<SheetRequest | null>(null);
  const [busy, setBusy] = useState(false);
  const { state } = mySong;
  const live = state?.song;
  const pending = state?.pending_song;
  usePendingSongPoll(pending);

  const change = async (removal: SongRemoval) => {
    setBusy(true);
    await remove(removal);
    setBusy(false);
  };
  const confirmRemoval = () =>
    showAlert({
      title: 'Remove your song?',
      message: 'It stops playing on your profile straight away.',
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Remove', style: 'destructive', onPress: () => void change(REMOVAL) },
      ],
    });
  const recut = ({ upload_id, start_ms }: ProfileSong) =>
    upload_id === null ? undefined : () => setRequest({ uploadId: upload_id, startMs: start_ms });

  const blockedMessage = state && !state.can_add ? state.blocked_message : '';
  const repick = request === 'new song' ? null : request;
  return (
    <View style={styles.panel}>
      <Text style={[type.body, { color: colors.textMuted }]}>{intro}</Text>
      {pending && (
        <SongRow
          song={pending}
          status={pendingSongStatus(pending.status)}
          onChangeMinute={recut(pending)}
          onRemove={REMOVABLE.includes(pending.status) ? () => void change(DISMISSAL) : undefined}
        />
      )}
      {live && <SongRow song={live} status={LIVE_SONG_STATUS} onChangeMinute={recut(live)} />}
      {blockedMessage ? (
        <Text style={[type.body, { color: colors.danger }]}>{blockedMessage}</Text>
      ) : (
        <Button
          label={live || pending ? 'Choose a different song' : 'Add a song'}
          variant={live || pending ? 'secondary' : 'primary'}
          icon="musical-notes-outline"
          disabled={busy}
          onPress={() => setRequest('new song')}
        />
      )}
      {live && <Button label="Remove song" variant="ghost" disabled={busy} onPress={confirmRemoval} />}
      <ProfileSongSheet
        visible={request !== null}
        onClose={() => setRequest(null)}
        onSaved={setMySong}
        repickUploadId={repick?.uploadId ?? null}
        repickStartMs={repick?.startMs ?? null}
        blockedMessage={state && !state.can_add ? state.blocked_message || null : null}
      />
    </View>
  );
}

const styles = StyleSheet.create({ panel: { gap: space.md } });
