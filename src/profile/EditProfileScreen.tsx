import { useNavigation } from '@react-navigation/native';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ProfileSongPanel } from '../song/ProfileSongPanel';
import { useMySong } from '../song/useMySong';
import { ScreenHeader } from '../ui/ScreenHeader';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, space } from '../ui/tokens';

/** The editor of the own profile. So far it holds the song. */
export function EditProfileScreen() {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const mySong = useMySong();
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <ScreenHeader title="Song" onBack={() => navigation.goBack()} />
      <ScrollView contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + space.xl }]}>
        <ProfileSongPanel mySong={mySong} />
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { paddingHorizontal: GUTTER, paddingTop: space.sm },
});
