import { useFocusEffect, useIsFocused, useNavigation } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { showAlert } from '../device/alert';
import { buildDetailRows, buildTopPills } from '../discovery/buildProfileCard';
import { ProfileColumn } from '../discovery/ProfileColumn';
import { getPrivacyStatus, getPrivacyStatusSnapshot } from '../services/api/privacyApi';
import { getProfileStatusBundle } from '../services/api/statusBundle';
import type { UserProfile } from '../services/profileRecords';
import { previewSongOf } from '../song/mySong';
import { SongHeaderButton } from '../song/SongHeaderButton';
import { useMySong } from '../song/useMySong';
import { IconButton } from '../ui/IconButton';
import { PROFILE_SIDE_GUTTER } from '../ui/profilePhotoFrame';
import { Row } from '../ui/Row';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { ownProfileToCard } from './previewCard';
import { useVerificationStatus } from './useVerificationStatus';

export interface ProfilePreviewScreenProps {
  userProfile: UserProfile | null;
  heightDisplayUnit?: 'm' | 'ft';
}

const HEADER_BUTTON_SIZE = 36;

const INVITATIONS = {
  bioTitle: 'About you',
  prompts: ['Your first prompt', 'Your second prompt', 'Your third prompt'],
};

/** The member's own profile, as others meet it. */
export function ProfilePreviewScreen({ userProfile, heightDisplayUnit = 'm' }: ProfilePreviewScreenProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const mySong = useMySong();
  const verification = useVerificationStatus();
  const card = ownProfileToCard(userProfile, {
    showsLocation: useShowsLocation(),
    verified: verification === 'approved',
  });
  const edit = () => navigation.navigate('EditProfile');
  useNoPhotosAlert(card.photos.length);
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <ScreenHeader
        title="Profile Preview"
        onBack={() => navigation.goBack()}
        right={
          <>
            {mySong.enabled && (
              <SongHeaderButton song={previewSongOf(mySong)} active={isFocused} size={HEADER_BUTTON_SIZE} />
            )}
            <IconButton
              name="create-outline"
              accessibilityLabel="Edit Profile"
              size={HEADER_BUTTON_SIZE}
              onPress={edit}
            />
          </>
        }
      />
      <ScrollView
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + space.xxl }]}
      >
        <Text style={[styles.line, { color: colors.textMuted }]}>This is how others see you</Text>
        <ProfileColumn
          card={card}
          topPills={buildTopPills(card, { heightUnit: heightDisplayUnit, first: 'campus' })}
          rows={buildDetailRows(card)}
          invitations={INVITATIONS}
        />
        <View style={styles.ways}>
          {verification !== null && verification !== 'approved' && (
            <Row
              icon="shield-checkmark-outline"
              title="Verify your identity"
              subtitle="Earn a badge and higher priority in Discover"
              onPress={() => navigation.navigate('Verification')}
            />
          )}
          <Row
            icon="create-outline"
            title="Edit your profile"
            subtitle="Update photos, prompts, and details"
            onPress={edit}
          />
        </View>
      </ScrollView>
    </View>
  );
}

/** Others see the place only where the member's settings say so. Also brings the news of the verification. */
function useShowsLocation(): boolean {
  const [privacy, setPrivacy] = useState(getPrivacyStatusSnapshot);
  const load = useCallback(() => {
    getProfileStatusBundle().catch(() => {});
    getPrivacyStatus().then(setPrivacy, () => {});
  }, []);
  useFocusEffect(load);
  return privacy?.show_location === true;
}

function useNoPhotosAlert(photoCount: number): void {
  const navigation = useNavigation();
  const hasNone = photoCount === 0;
  const tell = useCallback(() => {
    if (!hasNone) return;
    showAlert({
      title: 'No photos uploaded',
      message:
        "Your profile won't appear in For You until you add at least one photo. Go to Edit Profile to upload photos.",
      buttons: [
        { text: 'Edit Profile', onPress: () => navigation.navigate('EditProfile') },
        { text: 'Later', style: 'cancel' },
      ],
    });
  }, [hasNone, navigation]);
  useFocusEffect(tell);
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { gap: space.md },
  line: { ...type.label, textAlign: 'center' },
  ways: { gap: space.md, paddingHorizontal: PROFILE_SIDE_GUTTER },
});
