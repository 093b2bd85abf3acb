import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet, View } from 'react-native';
import type { LikedProfile } from '../services/api/likesApi';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { FONT } from '../ui/fonts';
import { Icon } from '../ui/Icon';
import { NameAndAge } from '../ui/NameAndAge';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, radius, space, type } from '../ui/tokens';
import { PersonPhoto } from './PersonPhoto';

export const REACH_OUT_HEIGHT = control.heightCompact;

interface LikedProfileCardProps {
  profile: LikedProfile;
  onOpen: () => void;
  /** Writes to the person. */
  onReachOut: () => void;
  /** Opens the message that waits for an answer. */
  onOpenReachOut: (reachOutId: number) => void;
}

/** Somebody whom the member liked, and what can be said to them. */
export function LikedProfileCard({ profile, onOpen, onReachOut, onOpenReachOut }: LikedProfileCardProps) {
  const { colors } = useAppTheme();
  const { name, photo_url, age, location_label, gold_reach_out_id, gold_reach_out_status } = profile;
  const waitingId = gold_reach_out_status === 'pending' ? gold_reach_out_id : null;
  const isWaiting = waitingId !== null;
  const content = isWaiting ? colors.textMuted : colors.onAccent;
  return (
    <View style={[styles.card, { backgroundColor: isWaiting ? colors.surfaceMuted : colors.accent }]}>
      <PressableScale
        accessibilityRole="button"
        aria-label={`Open ${name}'s profile`}
        pressScale={1}
        onPress={onOpen}
        style={styles.photo}
      >
        <PersonPhoto
          uri={photo_url}
          iconSize={56}
          contentPosition="top"
          transition={180}
          style={StyleSheet.absoluteFill}
        />
        <LinearGradient colors={['rgba(20,10,20,0)', 'rgba(20,10,20,0.76)']} style={styles.words}>
          <NameAndAge name={name} age={age} adjustsFontSizeToFit minimumFontScale={0.7} style={styles.name} />
          {location_label && (
            <View style={styles.place}>
              <Icon name="location-outline" size={13} color="#FFFFFF" />
              <Text numberOfLines={1} style={styles.placeText}>
                {decodeHtmlEntities(location_label)}
              </Text>
            </View>
          )}
        </LinearGradient>
      </PressableScale>
      <PressableScale
        accessibilityRole="button"
        aria-label={isWaiting ? `Waiting for ${name} to reply` : `Reach out to ${name}`}
        onPress={() => (isWaiting ? onOpenReachOut(waitingId) : onReachOut())}
        style={styles.action}
      >
        <Icon name={isWaiting ? 'time-outline' : 'chatbubble-outline'} size={16} color={content} />
        <Text numberOfLines={1} style={[type.labelStrong, { color: content }]}>
          {isWaiting ? 'Waiting for reply' : 'Reach out'}
        </Text>
      </PressableScale>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { flex: 1, borderRadius: radius.card, overflow: 'hidden' },
  photo: { flex: 1 },
  words: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingTop: space.xxxl,
    paddingHorizontal: space.md,
    paddingBottom: space.sm,
  },
  name: { fontFamily: FONT.serif, fontSize: 20, lineHeight: 25, color: '#FFFFFF' },
  place: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  placeText: { ...type.caption, flexShrink: 1, color: 'rgba(255,255,255,0.86)' },
  action: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    height: REACH_OUT_HEIGHT,
    paddingHorizontal: space.xs,
  },
});
