import { StyleSheet, View } from 'react-native';
import { StepTitle } from '../../../answers/StepTitle';
import { hasOwnSong } from '../../../song/mySong';
import { ProfileSongPanel } from '../../../song/ProfileSongPanel';
import { useMySongState } from '../../../song/useMySong';
import { Button } from '../../../ui/Button';
import { space } from '../../../ui/tokens';
import { StepLoading } from '../StepLoading';
import { skipStep } from '../wizardWalk';
import type { StepProps } from './stepProps';

export function SongStep({ wizard }: StepProps) {
  const mySong = useMySongState();
  if (!mySong.loaded) return <StepLoading />;
  return (
    <View style={styles.step}>
      <StepTitle
        title="Add a song to your profile"
        subtitle="Pick one minute of a song you love. It plays when someone opens your profile."
      />
      <ProfileSongPanel mySong={mySong} intro="Only you see its name. Each song is checked before it plays." />
      {!hasOwnSong(mySong) && <Button variant="ghost" label="Maybe later" onPress={() => skipStep(wizard, 'song')} />}
    </View>
  );
}

const styles = StyleSheet.create({ step: { gap: space.sm } });
