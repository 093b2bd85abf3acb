import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { ProfileSongPanel } from '../../../song/ProfileSongPanel';
import { useMySongState } from '../../../song/useMySong';
import { Button } from '../../../ui/Button';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { space } from '../../../ui/tokens';
import { StepTitle } from '../StepTitle';
import { skipStep } from '../wizardWalk';
import type { StepProps } from './stepProps';

export function SongStep({ wizard }: StepProps) {
  const { colors } = useAppTheme();
  const mySong = useMySongState();
  if (!mySong.loaded) return <ActivityIndicator accessibilityLabel="Loading" color={colors.accent} />;
  const hasSong = Boolean(mySong.state?.song || mySong.state?.pending_song);
  return (
    <View style={styles.step}>
      <StepTitle
        title="Add a song to your profile"
        subtitle="Pick one minute of a song you love. It plays when someone opens your profile."
      />
      <ProfileSongPanel mySong={mySong} intro="Only you see its name. Each song is checked before it plays." />
      {!hasSong && <Button variant="ghost" label="Maybe later" onPress={() => skipStep(wizard, 'song')} />}
    </View>
  );
}

const styles = StyleSheet.create({ step: { gap: space.sm } });
