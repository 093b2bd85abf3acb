import { useEffect } from 'react';
import { hasOwnSong, refreshMySong, songPickerAvailable } from '../song/mySong';
import type { MySong } from '../song/songRecords';
import { inviteOnce } from './invitation';
import { PromptSheet } from './PromptSheet';
import { othersGoFirst } from './promptCoordinator';
import { ADD_SONG_PROMPT_SEEN_KEY_PREFIX } from './promptKeys';
import { type PromptNavigation, startActiveClock } from './quietTabTurn';
import { usePromptOnScreen } from './usePromptOnScreen';
import { useRunning } from './useRunning';

const NAME = 'add-song';
const SETTLE_MS = 1500;

const shouldInviteToAddSong = (state: MySong): boolean => state.can_add && !hasOwnSong({ state });

async function isInvited(): Promise<boolean> {
  const answer = await refreshMySong();
  return answer !== null && shouldInviteToAddSong(answer);
}

interface AddSongPromptProps {
  enabled: boolean;
  accountKey: string;
  navigation: PromptNavigation;
  onAddSong: () => void;
}

export function AddSongPrompt({ enabled, accountKey, navigation, onAddSong }: AddSongPromptProps) {
  const [isUp, show] = usePromptOnScreen(NAME);
  const clock = useRunning(startActiveClock);
  useEffect(() => {
    if (!enabled || !accountKey || !clock || !songPickerAvailable) return;
    const end = inviteOnce({
      name: NAME,
      marker: ADD_SONG_PROMPT_SEEN_KEY_PREFIX + accountKey,
      isWanted: isInvited,
      standsBack: () => othersGoFirst(NAME),
      navigation,
      settleMs: SETTLE_MS,
      clock,
      show: () => show(true),
    });
    return () => {
      end();
      show(false);
    };
  }, [enabled, accountKey, navigation, clock, show]);

  const add = () => {
    show(false);
    onAddSong();
  };
  return (
    <PromptSheet
      visible={isUp}
      icon="musical-notes"
      title="Add a song to your profile"
      body="Choose a song from your phone and pick the minute you love. Once it has been checked, it plays when someone opens your profile."
      action={{ label: 'Add a song', onPress: add }}
      closeLabel="Not now"
      onClose={() => show(false)}
    />
  );
}
