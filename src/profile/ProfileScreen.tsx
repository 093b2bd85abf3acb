import { useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { RefreshControl, StyleSheet, View } from 'react-native';
import Animated, {
  Extrapolation,
  interpolate,
  type SharedValue,
  useAnimatedRef,
  useAnimatedStyle,
  useScrollOffset,
} from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { getProfileCompletionState } from '../answers/profileCompletion';
import { isHostedProfilePhotoUrl } from '../media/photoReferences';
import { traceFreshness } from '../services/freshnessTrace';
import type { UserProfile } from '../services/profileRecords';
import { mySongStore, refreshMySong } from '../song/mySong';
import { Avatar } from '../ui/Avatar';
import { CountBadge } from '../ui/CountBadge';
import { Icon } from '../ui/Icon';
import { NoticeCard } from '../ui/NoticeCard';
import { nameSize } from '../ui/nameSize';
import { useNoticeRoom } from '../ui/noticeRoom';
import { PressableScale } from '../ui/PressableScale';
import { RowGroup } from '../ui/RowGroup';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { tabBarSize, useTabBarHideOnScroll } from '../ui/tabBarFrame';
import { GUTTER, radius, space, type } from '../ui/tokens';
import { useFocusedForegroundRefresh } from '../ui/useFocusedForegroundRefresh';
import { CompletenessCard } from './CompletenessCard';
import { calculateAge, getProfileLocationLabel, locationCardWords } from './ownProfileDisplay';
import { createProfileTabRefresh, type ProfileTabSources } from './profileTabRefresh';
import { useVerificationStatus } from './useVerificationStatus';
import { VerificationBadge } from './VerificationBadge';

export interface ProfileScreenProps extends ProfileTabSources {
  userProfile: UserProfile | null;
  /** Takes the member through all that the phone's position needs. */
  onEnableLocation: () => Promise<void>;
  communicationsUnreadCount: number;
}

const PHOTO_SIZE = 104;
const ROOM_BELOW = 28;
const CARD_DELAY_MS = 900;

/** The Profile tab: the member as others know them, and the ways to all that is their own. */
export function ProfileScreen({
  userProfile,
  onRefreshProfile,
  onRefreshLocation,
  onEnableLocation,
  communicationsUnreadCount,
}: ProfileScreenProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const top = insets.top + useNoticeRoom();
  const navigation = useNavigation();
  const { scrollProps } = useTabBarHideOnScroll();
  const list = useAnimatedRef<Animated.ScrollView>();
  const offset = useScrollOffset(list);
  const [refresh] = useState(() => createProfileTabRefresh({ onRefreshProfile, onRefreshLocation }));
  const [isPulled, setIsPulled] = useState(false);
  const verification = useVerificationStatus();
  const location = useLocationAccess(userProfile, onEnableLocation);
  const completion = useCompletion(userProfile);
  const name = userProfile?.name || 'Your Name';
  const photo = userProfile?.photos.find(isHostedProfilePhotoUrl);

  useFocusedForegroundRefresh(refresh.quietly);
  // The settings, one press away, have a switch for songs: coming later, it would move the rows under the finger.
  useEffect(() => {
    if (!mySongStore.getState().loaded) void refreshMySong();
  }, []);
  const pull = async () => {
    setIsPulled(true);
    await refresh.byPull();
    setIsPulled(false);
  };
  const edit = () => navigation.navigate('EditProfile');
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: top }]}>
      <Animated.ScrollView
        ref={list}
        {...scrollProps}
        showsVerticalScrollIndicator={false}
        refreshControl={<RefreshControl refreshing={isPulled} onRefresh={pull} />}
        contentContainerStyle={[styles.content, { paddingBottom: tabBarSize(insets.bottom).height + ROOM_BELOW }]}
      >
        <Head
          offset={offset}
          photo={photo}
          name={name}
          age={calculateAge(userProfile?.dob)}
          place={getProfileLocationLabel(userProfile?.location, userProfile?.locationPermission)}
          badge={<VerificationBadge status={verification} onVerify={() => navigation.navigate('Verification')} />}
          onPress={edit}
        />
        {location && (
          <NoticeCard
            icon={<Icon name="location-outline" size={20} color={colors.accent} />}
            title={location.title}
            text={location.text}
            action={{ label: location.button, loading: location.isBusy, onPress: location.enable }}
          />
        )}
        {completion && (
          // Its room is kept from the start: coming late, it would push the rows away from under the finger.
          <View aria-hidden={!completion.isReleased} style={!completion.isReleased && styles.unseen}>
            <CompletenessCard completion={completion} onPress={edit} />
          </View>
        )}
        <RowGroup
          rows={[
            {
              icon: 'mail',
              title: 'Inbox',
              accessibilityHint: communicationsUnreadCount > 0 ? `${communicationsUnreadCount} unread` : undefined,
              onPress: () => navigation.navigate('Inbox'),
              right:
                communicationsUnreadCount > 0 ? (
                  <>
                    <CountBadge count={communicationsUnreadCount} />
                    <Icon name="chevron-forward" size={16} color={colors.textMuted} />
                  </>
                ) : undefined,
            },
            { icon: 'eye', title: 'Preview Profile', onPress: () => navigation.navigate('ProfilePreview') },
            { icon: 'create', title: 'Edit Profile', onPress: edit },
            { icon: 'bar-chart', title: 'Insights', onPress: () => navigation.navigate('Insights') },
            { icon: 'shield-checkmark', title: 'Safety', onPress: () => navigation.navigate('Safety') },
            { icon: 'settings', title: 'Settings', onPress: () => navigation.navigate('Settings') },
            { icon: 'gift', title: 'Invite Friends', onPress: () => navigation.navigate('InviteFriends') },
          ]}
        />
      </Animated.ScrollView>
      <CompactBar offset={offset} top={top} photo={photo} name={name} onPress={edit} />
    </View>
  );
}

/** Asked for once by itself, where the phone has never been asked. Null while there is no need for a word. */
function useLocationAccess(profile: UserProfile | null, onEnableLocation: () => Promise<void>) {
  const [isBusy, setIsBusy] = useState(false);
  const hasAsked = useRef(false);
  const isUnasked = profile?.locationPermission === 'unknown';
  const enable = useCallback(async () => {
    setIsBusy(true);
    await onEnableLocation();
    setIsBusy(false);
  }, [onEnableLocation]);
  const askOnce = useCallback(() => {
    if (!isUnasked || hasAsked.current) return;
    hasAsked.current = true;
    void enable();
  }, [isUnasked, enable]);
  useFocusEffect(askOnce);
  const words = locationCardWords(profile);
  return words && { ...words, isBusy, enable: () => void enable() };
}

/** What the profile lacks, to be told once it has stood still for a moment; null while it lacks nothing. */
function useCompletion(profile: UserProfile | null) {
  const [isReleased, setIsReleased] = useState(false);
  const completion = getProfileCompletionState(profile);
  const { score, missing, usablePhotoCount, answeredPromptCount, interestCount } = completion;
  useEffect(() => {
    if (profile === null || score === 100) return setIsReleased(false);
    const timer = setTimeout(() => setIsReleased(true), CARD_DELAY_MS);
    return () => clearTimeout(timer);
  }, [profile, score]);
  const missingText = missing.join(' | ');
  const hasBio = Boolean(profile?.bio.trim());
  const hasIntent = Boolean(profile?.intent.trim());
  useEffect(() => {
    traceFreshness('profile', 'completeness_evaluated', {
      score,
      missing: missingText,
      usable_photo_count: usablePhotoCount,
      prompt_count: answeredPromptCount,
      interest_count: interestCount,
      has_bio: hasBio,
      has_intent: hasIntent,
    });
  }, [score, missingText, usablePhotoCount, answeredPromptCount, interestCount, hasBio, hasIntent]);
  return profile !== null && score < 100 ? { ...completion, isReleased } : null;
}

interface HeadProps {
  offset: SharedValue<number>;
  photo: string | undefined;
  name: string;
  age: number | null;
  place: string | null;
  badge: React.ReactNode;
  onPress: () => void;
}

function Head({ offset, photo, name, age, place, badge, onPress }: HeadProps) {
  const { colors } = useAppTheme();
  const photoStyle = useAnimatedStyle(() => ({
    opacity: interpolate(offset.get(), [0, 60, 100], [1, 0.5, 0], Extrapolation.CLAMP),
    transform: [{ scale: interpolate(offset.get(), [0, 100], [1, 0.45], Extrapolation.CLAMP) }],
  }));
  const title = age === null ? name : `${name}, ${age}`;
  const wordsStyle = useAnimatedStyle(() => ({
    opacity: interpolate(offset.get(), [0, 50], [1, 0], Extrapolation.CLAMP),
  }));
  return (
    <View style={styles.head}>
      <Animated.View style={photoStyle}>
        <PressableScale
          role="button"
          aria-label="Edit your photo and profile"
          onPress={onPress}
          style={[styles.ring, { borderColor: colors.gold }]}
        >
          <Avatar uri={photo} size={PHOTO_SIZE} />
        </PressableScale>
      </Animated.View>
      <Animated.View style={[styles.words, wordsStyle]}>
        <Text
          role="heading"
          numberOfLines={2}
          style={[styles.name, nameSize(title, type.name), { color: colors.text }]}
        >
          {title}
        </Text>
        {place && (
          <View style={styles.place}>
            <Icon name="location-outline" size={14} color={colors.textMuted} />
            <Text style={[type.body, { color: colors.textMuted }]}>{place}</Text>
          </View>
        )}
        {badge}
      </Animated.View>
    </View>
  );
}

interface CompactBarProps extends Pick<HeadProps, 'offset' | 'photo' | 'name' | 'onPress'> {
  top: number;
}

/** The head that stays when the large one has scrolled away. */
function CompactBar({ offset, top, photo, name, onPress }: CompactBarProps) {
  const { colors } = useAppTheme();
  const barStyle = useAnimatedStyle(() => {
    const opacity = interpolate(offset.get(), [60, 100], [0, 1], Extrapolation.CLAMP);
    // Unseen, it must not take the taps of what lies under it.
    return { opacity, pointerEvents: opacity > 0.5 ? 'auto' : 'none' };
  });
  return (
    <Animated.View
      aria-hidden
      style={[
        styles.bar,
        { paddingTop: top, backgroundColor: colors.background, borderBottomColor: colors.border },
        barStyle,
      ]}
    >
      <PressableScale tabIndex={-1} onPress={onPress} style={styles.barRow}>
        <Avatar uri={photo} size={30} />
        <Text numberOfLines={1} style={[type.subheading, styles.barName, { color: colors.text }]}>
          {name}
        </Text>
      </PressableScale>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { gap: space.xxl, paddingHorizontal: GUTTER, paddingTop: space.xl },
  unseen: { opacity: 0, pointerEvents: 'none' },
  head: { alignItems: 'center', gap: space.md },
  ring: { padding: 4, borderWidth: 2, borderRadius: radius.pill },
  words: { alignItems: 'center', gap: space.sm, maxWidth: '100%' },
  name: { ...type.name, textAlign: 'center' },
  place: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  bar: { position: 'absolute', top: 0, left: 0, right: 0, borderBottomWidth: StyleSheet.hairlineWidth },
  barRow: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    minHeight: 48,
    paddingHorizontal: GUTTER,
  },
  barName: { flexShrink: 1 },
});
